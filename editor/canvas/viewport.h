#pragma once

#include "platform/drawing/geometry.h"

#include <cmath>

/// Where a module's grid lies in the window: all conversions between squares and pixels.
struct Viewport {
    Rect area;      ///< of the window
    float zoom = 1; ///< pixels a square
    Point origin;   ///< how many pixels of the paper lie left of the area, and above it

    /// The pixel of the window at which the grid begins.
    PointF Corner() const { return ToPointF(area.TopLeft() - origin); }

    PointF ToGrid(Point pixel) const { return (ToPointF(pixel) - Corner()) / zoom; }
    PointF ToPixels(PointF at) const { return at * zoom + Corner(); }
    PointF ToPixels(Point at) const { return ToPixels(ToPointF(at)); }
    RectF ToPixels(const RectF& squares) const { return squares.Scaled(zoom).Moved(Corner()); }
    RectF ToPixels(const Rect& squares) const { return ToPixels(ToRectF(squares)); }
};

inline Point Rounded(PointF point)
{
    return {int(std::lround(point.x)), int(std::lround(point.y))};
}

inline RectF Around(PointF centre, float radius)
{
    return RectF{centre.x, centre.y, 0, 0}.Inflated(radius);
}
