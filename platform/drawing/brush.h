/// What a shape can be filled with. Gradients lie in the same coordinates as the shape they fill.
#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/path.h"

#include <optional>
#include <variant>

/// Runs through the centre of `box` at `angle` degrees: `from` in the first corner it meets, `to` in the last.
struct LinearGradient {
    RectF box;
    Colour from;
    Colour to;
    float angle = 0;
};

/// Runs from a centre out to a closed boundary, beyond which it paints nothing.
struct PathGradient {
    Path boundary;
    Colour centreColour;
    Colour boundaryColour;
    std::optional<PointF> centre = {}; ///< The middle of the boundary's box unless given.
    PointF focusScales = {};           ///< The boundary scaled by these about the centre encloses plain centre colour.
};

/// Diagonal stripes that repeat every eight pixels.
struct Hatch {
    Colour stripe;
    Colour gap;
};

using Brush = std::variant<Colour, LinearGradient, PathGradient, Hatch>;
