#pragma once

/// From code to graph. The lifter runs one sample of a section as the processor would, but on the nodes of a graph in
/// place of numbers. A jump whose condition is known is taken, so counted loops unroll; any other must lead forward.

#include "asm/backend/memory.h"
#include "asm/backend/section.h"

namespace backend {

struct Lifted {
    Graph graph;
    std::vector<Access> accesses;
};

/// Throws Refusal.
Lifted Lift(const Section& section);

} // namespace backend
