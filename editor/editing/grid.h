#pragma once

#include "editor/editing/refusal.h"
#include "platform/drawing/geometry.h"

#include <algorithm>

/// The positions that a record has room for.
inline constexpr Rect kGrid{0, 0, 255, 255};

inline Point NearestOnGrid(Point at)
{
    return {std::clamp(at.x, 0, kGrid.width), std::clamp(at.y, 0, kGrid.height)};
}

inline Point OnGridOrRefused(Point at)
{
    if (!kGrid.Contains(at))
        throw Refusal("There is no room for that: a schematic is 256 squares each way.");
    return at;
}
