#pragma once

#include "asm/code_buffer.h"
#include "asm/running/loader.h"
#include "engine/streams/program/data_block.h"

#include <array>
#include <atomic>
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
    /// Whether no component has anything to do for a sample.
    bool IsIdle() const { return m_isIdle; }
    /// Whether all of it fitted.
    bool IsComplete() const { return m_init.IsComplete() && m_sample.IsComplete(); }
    /// It is complete, and the loader has taken it. If that refused, the user was told why.
    bool CanRun() const { return m_initFunction.has_value(); }

    /// Makes the call that runs the code, unless one has stayed in a loop before. Answers the loop of one that does.
    template <class Call>
    LoopNumber Enter(Call run) const
    {
        const LoopNumber loop = m_isStuck ? 0 : run();
        if (loop)
            m_isStuck = true;
        return loop;
    }
    bool IsStuck() const { return m_isStuck; }
    LoopNumber RunInitCode(DataBlock& block, int32_t counter) const;
    /// Known before Compile, so that other code can call it.
    LowPtr<const MachineCode> SampleFunction() const { return m_sampleFunction.Entry(); }

    ByteSpan SampleBytes() const { return m_sample.Bytes(); }
    int InitCodeSize() const { return m_init.Size(); }
    int CodeSize() const { return m_sample.Size(); }
    /// With so many bytes of the initialisation code. Keeps what the first call has listed.
    const std::string& Listing(size_t initBytes = kCapacity) const;
    static std::string ListingOf(ByteSpan init, ByteSpan sample);

private:
    void Load();

    // The code as it is measured and listed,
    using Room = std::array<uint8_t, kCapacity>;
    std::unique_ptr<Room> m_initRoom = std::make_unique_for_overwrite<Room>();
    std::unique_ptr<Room> m_sampleRoom = std::make_unique_for_overwrite<Room>();
    CodeBuffer m_init{*m_initRoom};
    CodeBuffer m_sample{*m_sampleRoom};
    bool m_isIdle = true;
    mutable std::string m_listing; ///< from its first need

    // and as it runs.
    std::optional<ExecutableMemory> m_initFunction;
    ExecutableMemory m_sampleFunction{LargestLoadedSize(kCapacity)};
    mutable std::atomic<bool> m_isStuck = false;
};
