#pragma once

/// From graph to list. What no output needs is dropped, and what is the same for every sample moves before the loop.
/// The rest is sorted by the time at which it is needed, so that the processor always sees several chains side by side.

#include "asm/backend/graph.h"

namespace backend {

/// What the emitter does next. A value has a home in memory, and may be in a register.
struct Step {
    enum class Kind : uint8_t {
        Compute, ///< the node `value`
        Copy,    ///< a, which is the old value of a slot and must outlive it
        Carry,   ///< puts a where the slot's node `value` lies, for the next sample
        Preset,  ///< puts a where `value` will lie if the merge is skipped
        Skip,    ///< to the next Rejoin, unless a process has the mask a set
        Merge,   ///< the Select node `value`, where it may be skipped: it lies where `home` does
        Rejoin,
        Repeat, ///< on to the next sample; but if a isn't zero, from the very start
    };

    Kind kind;
    Value value = kNoValue;
    std::array<Value, 3> operands{kNoValue, kNoValue, kNoValue};
    Value home = kNoValue;

    /// Whether it makes its value, and needs room for it.
    bool HasResult() const { return kind == Kind::Compute || kind == Kind::Copy || kind == Kind::Merge; }
};

struct Schedule {
    /// What a slot is set to after the last sample.
    struct Result {
        Slot slot;
        Value value;
    };

    std::vector<Value> sources;   ///< the constants and slots that are needed
    std::vector<Value> residents; ///< the slots that would gain most by staying in a register, the best first
    std::vector<Step> once;
    std::vector<Step> loop;
    std::vector<Result> results;
    Value valueCount; ///< those of the graph, and then the copies
};

/// A steady slot is taken to be the same for every sample. Its next value is computed all the same, and when that does
/// differ, the loop writes its results and starts afresh.
Schedule Order(const Graph& graph);

} // namespace backend
