#pragma once

/// From graph to list. What nobody needs is dropped, and what is the same for every sample moves before the loop. The
/// rest is sorted by the time at which it is needed, so that the processor always sees several chains side by side.

#include "asm/backend/graph.h"

namespace backend {

struct Schedule {
    /// What a slot is set to after the last sample.
    struct Result {
        Slot slot;
        Value value;
    };

    std::vector<Value> sources;   ///< the constants and slots that are needed
    std::vector<Value> residents; ///< the slots that would gain most by staying in a register, the best first
    std::vector<Value> once;
    std::vector<Value> loop;
    std::vector<Result> results;
};

/// Adds the steps that it needs to the graph.
///
/// A steady slot is taken to be the same for every sample. Its next value is computed all the same, and when that does
/// differ, the loop writes its results and starts afresh.
Schedule Order(Graph& graph, std::span<const int32_t> steadyOffsets);

} // namespace backend
