#pragma once

/// The loop keeps slots in registers and in copies, so a computed address must never meet one. Here that is proved:
/// an index is bounded by the mask or the clamp that it has come through.

#include "asm/backend/extent.h"
#include "asm/backend/lifter.h"

namespace backend {

/// A bound is often a variable that the code never writes. The proof holds while all its lanes have these bits.
struct Premise {
    int32_t offset;
    int32_t bits;
};

/// A variable may lead to a place in its own block, as that of a Frame does. The proof holds while it does.
struct Pointer {
    int32_t offset; ///< of its word
    int32_t target; ///< in the block
};

struct Reach {
    std::vector<Premise> premises;
    std::vector<Pointer> pointers;
    std::vector<Extent> outsideReads, outsideWrites;
};

/// Throws Refusal. In the graph, the slots of the premises become constants.
Reach ProveReach(Lifted& lifted, const Section& section);

} // namespace backend
