#pragma once

#include "platform/drawing/colour.h"

/// Lengths count in pen widths: a dot is 1, a dash 3, a long dash 4 and every gap 1. Schematics name the first five
/// styles by their numbers.
enum class DashStyle { Solid, Dash, Dot, DashDot, DashDotDot, LongDash };

enum class LineCap { Flat, Round };
enum class LineJoin { Miter, Round };

/// How an outline is drawn. The stroke is centred on the outline and never thinner than one pixel of the image.
struct Pen {
    Colour colour = kBlack;
    float width = 1;
    DashStyle dash = DashStyle::Solid;
    LineCap cap = LineCap::Flat;
    LineJoin join = LineJoin::Miter;

    constexpr bool operator==(const Pen&) const = default;
};
