#pragma once

#include "platform/drawing/geometry.h"

/// An area that needs redrawing. It starts as a rectangle and keeps its true corners through every transform on its
/// way to the window, so that two rotations that cancel do not leave it larger than it was.
class Region {
public:
    constexpr explicit Region(const RectF& rect)
        : m_corners{rect.TopLeft(), {rect.Right(), rect.y}, rect.BottomRight(), {rect.x, rect.Bottom()}}
    {
    }

    constexpr Region Transformed(const Transform& transform) const
    {
        Region result = *this;
        for (PointF& corner : result.m_corners)
            corner = transform.Map(corner);
        return result;
    }

    constexpr Region Moved(PointF by) const { return Transformed(Transform::Translation(by)); }

    RectF Bounds() const { return BoundsOf(m_corners); }
    constexpr std::span<const PointF> Corners() const { return m_corners; }

private:
    PointF m_corners[4];
};
