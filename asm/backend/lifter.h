#pragma once

/// From code to graph. The lifter runs one sample of a section as the processor would, but on the nodes of a graph in
/// place of numbers. A jump whose condition is known is taken, so counted loops unroll; any other must lead forward.
///
/// Some code has an instruction that only plain code can run, but a jump past it on most samples. Then the graph is for
/// those, and the few others are left to the plain code.

#include "asm/backend/memory.h"
#include "asm/backend/section.h"

#include <set>

namespace backend {

struct Lifted {
    Graph graph;
    std::vector<Access> accesses;
    std::set<int32_t> plainMasks; ///< a sample is left to the plain code if its number has none of the bits of one
};

/// Throws Refusal.
Lifted Lift(const Section& section);

} // namespace backend
