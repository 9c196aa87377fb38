#pragma once

#include "catalogue/kind.h"

#include <algorithm>

/// The kinds that kinds.def lists. Widely included headers do without them, so that a new kind rebuilds little.
enum class Kind : uint16_t {
#define KIND(number, identifier, ...) identifier = number,
#include "catalogue/kinds.def"
#undef KIND

    // These two occur only in files. They have no symbol of their own and are read as a Module.
    OldModule = 542,
    LockedModule = 543,
};

/// One more than the highest kind.
// clang-format off
inline constexpr int kKindSlotCount = 1 + std::max({
#define KIND(number, ...) number,
#include "catalogue/kinds.def"
#undef KIND
});
// clang-format on
