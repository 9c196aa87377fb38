/// The seven shapes that the pictures of symbols and pins are made of. All their lengths are in grid units.
#pragma once

#include "platform/drawing/shapes.h"

#include <span>
#include <string_view>
#include <variant>

struct CSymbFillRect {
    RectF box;
    Colour colour;
};

/// Filled, with corners of half a grid unit.
struct CSymbRoundRect {
    RectF box;
    Colour colour;
};

struct CSymbFillEllipse {
    RectF box;
    Colour colour;
};

struct CSymbEllipse {
    RectF box;
    float penWidth;
    Colour colour;
};

/// Angles are in degrees, clockwise from three o'clock.
struct CSymbArc {
    RectF box;
    float startAngle;
    float sweepAngle;
    float penWidth;
    Colour colour;
};

/// With round ends.
struct CSymbLine {
    PointF start;
    PointF extent;
    float penWidth;
    Colour colour;
};

/// One line of text in the middle of a tab.
struct CSymbText {
    std::string_view text;
    float size; ///< times the zoom, the size of the font in points
    RectF box;
    Colour background;
    Colour colour;
    RoundEnd roundEnd = RoundEnd::Right;
};

using CSymbElement =
    std::variant<CSymbFillRect, CSymbRoundRect, CSymbFillEllipse, CSymbEllipse, CSymbArc, CSymbLine, CSymbText>;

/// Draws the shapes in order, at `zoom` pixels per grid unit, with their (0, 0) on the pixel `origin`.
void DrawElements(Graphics& graphics, std::span<const CSymbElement> shapes, float zoom, PointF origin);

/// Draws the shadows that the shapes cast when they are drawn there. Lines and arcs cast none.
void DrawElementShadows(Graphics& graphics, std::span<const CSymbElement> shapes, float zoom, PointF origin);
