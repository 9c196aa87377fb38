#pragma once

#include "asm/units/code.h"
#include "platform/memory/executable_memory.h"

#include <map>

namespace backend {
class Translation;
}

/// Runs one code unit without a schematic, in a data block of its own: for the workbench, tests and benchmarks.
/// Every variable has its own place there, inputs too, and starts with its initial value in all four lanes.
/// Whatever runs the code throws std::runtime_error when that stays in a loop.
class CodeRunner {
public:
    using Lanes = std::array<float, kLaneCount>;

    /// Throws std::length_error when the variables don't fit into a data block, and LoadError.
    explicit CodeRunner(const CCode& code);
    CodeRunner(CodeRunner&&);
    ~CodeRunner();

    /// The unit with its variables placed.
    const CCode& Code() const { return *m_code; }

    /// The declared connectors; in a text that declares none, the variables in0, in1... and out0, out1...
    std::vector<std::string> InputNames() const;
    std::vector<std::string> OutputNames() const;

    /// All of a variable, lanes side by side. These throw std::out_of_range for an unknown name.
    std::span<float> Floats(std::string_view name);
    std::span<uint32_t> Bits(std::string_view name);
    Lanes Get(std::string_view name);
    void Set(std::string_view name, const Lanes& lanes);
    void Set(std::string_view name, float value) { Set(name, {value, value, value, value}); }

    /// Stage 0. Call it once, when the inputs are set.
    void RunInit();
    /// Stages 1 to 3, once for each sample.
    void Run(int samples = 1);
    /// The same, keeping lane 0 of a variable, and translated as the engine would have it.
    void Render(std::string_view name, std::span<float> samples);

private:
    std::unique_ptr<CCode> m_code;
    LowArray<uint8_t> m_block;
    ExecutableMemory m_initFunction;
    ExecutableMemory m_sampleFunction;
    int32_t m_counter = 0;
    /// By the offset of the variable that they keep. Null where the back end has refused.
    std::map<int32_t, std::unique_ptr<backend::Translation>> m_translations;
};
