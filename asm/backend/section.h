#pragma once

#include "platform/bytes.h"

#include <optional>

namespace backend {

/// What the back end is given to translate. It knows no components: only their code, and a little about their data.
struct Section {
    struct Function {
        ByteSpan code;                ///< the loader has taken it
        std::vector<int32_t> outputs; ///< the slots that are recorded after it
    };

    /// They run one after the other for every sample, on the same data block.
    std::vector<Function> functions;
    /// A data block such as they will find.
    ByteSpan block;
    /// For voices: the slot that says which lanes are heard. Their outputs are whole vectors with the other lanes
    /// cleared; any other section's are the floats of lane 0.
    std::optional<int32_t> laneMask;
    /// For voices: the slot with the number of their first sample, from which they count.
    std::optional<int32_t> firstSample;
    /// Whether there are no voices that have to run as plain code whenever it does.
    bool runsWithoutVoices = false;
    /// From the samples of one output to those of the next.
    int32_t outputStride = 0;

    /// The slots that another thread writes at any time.
    std::vector<int32_t> controls;
    /// Slots that the code seldom changes. A wrong hint costs only time.
    std::vector<int32_t> steady;

    bool IsVoices() const { return laneMask.has_value(); }
};

} // namespace backend
