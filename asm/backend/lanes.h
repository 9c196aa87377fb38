#pragma once

#include "asm/backend/graph.h"
#include "asm/backend/section.h"

namespace backend {

/// The graph computes four lanes of everything, but the code of a mono section often needs only lane 0. Reads by
/// address (Gather) are made lane by lane, so each one spared is time won. This goes from the outputs back to the
/// inputs, and notes which lanes of each node are read. A Permute or Blend that leaves those in place is replaced by
/// its operand.
void SpareLanes(Graph& graph, const Section& section);

} // namespace backend
