#pragma once

#include "engine/streams/program/stream_code.h"

#include <optional>

class CInstPolyToMono;
struct ProcessTable;

/// The code of one Poly to Mono. What lies upstream of it is a function of its own; into the mono code goes a loop that
/// calls this function once for every sound process, and adds up the lanes that are heard.
struct VoiceLoop {
    /// Writes the loop. The offsets are those of what it adds up, and of the sum.
    void Compile(int from, int to, CodeBuffer& code);

    /// Where the sums of the lanes lie when the processes have run ahead: `count` vectors, a power of two, of which the
    /// first is for the sample whose number is in that cell.
    struct Sums {
        LowPtr<const float> vectors;
        int count;
        LowPtr<const int32_t> firstSample;
    };
    /// The loop by which they can do so.
    void CompileRunningAhead(const Sums& sums, CodeBuffer& code) const;
    /// What then stands in its place.
    void CompileReading(const Sums& sums, CodeBuffer& code) const;

    CInstPolyToMono* component;
    int monoPass; ///< the one that may write it
    LowPtr<uint8_t> monoBlock;
    LowPtr<const ProcessTable> processes;
    StreamCode section{};

    // As it was written.
    std::optional<int> position{}; ///< in the mono code; nowhere, when the routing passes it by
    int size = 0;
    int polyOffset = 0, monoOffset = 0;
};
