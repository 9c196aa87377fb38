#pragma once

#include "platform/drawing/geometry.h"

#include <optional>
#include <utility>

/// The part of a straight line that lies within an area, if any does.
inline std::optional<std::pair<PointF, PointF>> PartWithin(PointF from, PointF to, const RectF& area)
{
    const PointF way = to - from;
    float start = 0, end = 1;
    const auto cut = [&](float at, float step, float least, float most) {
        if (std::max(at, at + step) < least || std::min(at, at + step) > most)
            return false;
        if (step == 0)
            return true;
        const float toLeast = (least - at) / step, toMost = (most - at) / step;
        start = std::max(start, std::min(toLeast, toMost));
        end = std::min(end, std::max(toLeast, toMost));
        return start <= end;
    };
    if (!cut(from.x, way.x, area.x, area.Right()) || !cut(from.y, way.y, area.y, area.Bottom()))
        return {};
    return std::pair(from + way * start, from + way * end);
}
