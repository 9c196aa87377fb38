#pragma once

/// What can be told of any function, translated or not, by reading down its statements once. A section may run a buffer
/// ahead of the others only if they can't tell.

#include "asm/backend/extent.h"
#include "asm/backend/statement.h"

namespace backend {

/// All that it may store to outside its data block. What it reaches through an EBP of its own, as the loop of Poly to
/// Mono does, counts as a data block too.
std::vector<Extent> OutsideWrites(std::span<const Statement> function);

/// Whether those of its bytes run exactly once in each call, and find the caller's counter in ECX.
bool RunsInStep(std::span<const Statement> function, Extent bytes);

} // namespace backend
