/// Shapes of many points, as the pixels of an area. For the zigzag of a graph the toolkit takes a time that grows with
/// the square of the points.
#pragma once

#include "platform/drawing/image.h"

/// Smoothed, with round joins and ends.
Image RenderPolyline(std::span<const PointF> points, float width, Colour colour, const Rect& area);
/// Not smoothed.
Image RenderPolygon(std::span<const PointF> points, Colour colour, const Rect& area);
