#pragma once

#include "asm/code_buffer.h"
#include "engine/streams/data_block.h"
#include "platform/memory/executable_memory.h"

#include <functional>
#include <string>

/// A section as machine code: one function that runs once, when the section starts, and one that runs for every sample.
/// Both are called with a data block in EDI and a sample counter in ECX.
class StreamCode {
public:
    static constexpr int kCapacity = 120'000; ///< of each function
    static constexpr int kWarningSize = kCapacity - 10'000;

    /// What the components find in ECX.
    enum class Counting { FromStartOfSound, FromStartOfVoice };
    /// Appends one stage of all components.
    using EmitStage = std::function<void(int stage, CodeBuffer& buffer)>;

    void Compile(Counting counting, const EmitStage& emitStage);
    /// Code that isn't complete must not run.
    bool IsComplete() const { return m_init.IsComplete() && m_sample.IsComplete(); }

    void RunInitCode(DataBlock& block, int32_t counter) const;
    /// Known before Compile, so that other code can call it.
    const void* SampleFunction() const { return m_sampleMemory.Data(); }

    int InitCodeSize() const { return m_init.Size(); }
    int CodeSize() const { return m_sample.Size(); }
    std::string Listing() const;

private:
    ExecutableMemory m_initMemory{kCapacity};
    ExecutableMemory m_sampleMemory{kCapacity};
    CodeBuffer m_init{m_initMemory.Span()};
    CodeBuffer m_sample{m_sampleMemory.Span()};
};
