#pragma once

#include "platform/drawing/geometry.h"

#include <array>
#include <cmath>

/// Whether a straight line runs through an area.
inline bool RunsThrough(PointF from, PointF to, const RectF& area)
{
    const RectF shared = BoundsOf(std::array{from, to}).Intersected(area);
    // Its box meets the area, and the area's corners aren't all on one side of it.
    const PointF way = to - from, centre = area.Centre() - from;
    return shared.width >= 0 && shared.height >= 0 &&
           2 * std::abs(centre.x * way.y - centre.y * way.x) <=
               area.width * std::abs(way.y) + area.height * std::abs(way.x);
}
