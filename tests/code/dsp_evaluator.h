#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

/// What a well-formed text of the DSP code language means, worked out without any part of the compiler, the
/// assembler or their tables.
class DspEvaluator {
public:
    /// The bits of a float; nothing where the language leaves them open: a random initial value, the choice between
    /// two different NaNs, a remainder whose quotient has 63 bits or more, and whatever follows from those.
    using Lane = std::optional<uint32_t>;
    using Value = std::array<Lane, 4>;

    /// Throws if the text isn't well formed.
    explicit DspEvaluator(const std::string& text);
    DspEvaluator(const DspEvaluator&) = delete;

    void RunStart();
    void RunSample(uint32_t sampleCounter);

    std::vector<std::string> inputs;
    std::map<std::string, Value> scalars;
    std::map<std::string, std::vector<Value>> arrays;

private:
    class Reader;
    using Step = std::function<void()>;

    std::array<std::vector<Step>, 4> m_stages;
    uint32_t m_sampleCounter = 0;
};
