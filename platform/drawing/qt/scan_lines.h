#pragma once

#include "platform/drawing/geometry.h"

#include <QVarLengthArray>

#include <cmath>

/// Calls `visit(y, left, right)` for each run of pixels, `right` excluded, that lie in `limit` and have their centres
/// in the polygon: top to bottom, left to right. A centre on an edge belongs to the side right of it or below it, so
/// polygons that meet neither overlap nor leave a gap.
template <typename Visitor>
void ScanPolygon(std::span<const PointF> polygon, const Rect& limit, Visitor visit)
{
    const RectF bounds = BoundsOf(polygon);
    if (!IsFinite(bounds))
        return;

    const auto firstPixelFrom = [&](double x) { return int(std::clamp<double>(std::ceil(x), limit.x, limit.Right())); };
    const Rect reach = Enclosing(bounds.Inflated(1)).Intersected(limit);

    QVarLengthArray<int> crossings;
    for (int y = reach.y; y < reach.Bottom(); ++y) {
        crossings.clear();
        PointF previous = polygon.empty() ? PointF{} : polygon.back();
        for (const PointF corner : polygon) {
            const auto [top, bottom] =
                previous.y < corner.y ? std::pair{previous, corner} : std::pair{corner, previous};
            if (const double row = y; top.y <= row && row < bottom.y)
                crossings.push_back(firstPixelFrom(top.x + (row - top.y) * (bottom.x - top.x) / (bottom.y - top.y)));
            previous = corner;
        }
        std::sort(crossings.begin(), crossings.end());
        for (int i = 0; i + 1 < crossings.size(); i += 2) {
            if (crossings[i] < crossings[i + 1])
                visit(y, crossings[i], crossings[i + 1]);
        }
    }
}
