#pragma once

#include "asm/backend/graph.h"
#include "asm/backend/section.h"

namespace backend {

/// The graph computes four lanes of everything, but the code of a mono section often means only one. Here each node
/// learns which of its lanes are wanted, and what only moves the others about goes.
void SpareLanes(Graph& graph, const Section& section);

} // namespace backend
