#pragma once

#include <cstdint>

/// Says what a component is. A schematic file stores this number ahead of each component; kinds.def lists them all.
enum class Kind : uint16_t {
#define KIND(number, identifier, ...) identifier = number,
#include "catalogue/kinds.def"
#undef KIND

    // These two occur only in files. They have no symbol of their own and are read as a Module.
    OldModule = 542,
    LockedModule = 543,
};

/// One more than the highest kind.
inline constexpr int kKindSlotCount = 645;
