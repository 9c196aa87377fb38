/// The picture of all components with a text field: a pale field in a frame, with the pins on its sides.
#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

class CInst;
class Graphics;

/// The length of a body's side, in grid squares, for what a record or a drag asks for. That may be too long, or NaN.
constexpr float SaneSide(float side, float least = 1)
{
    constexpr float kLongest = 250;
    return side >= least ? std::min(side, kLongest) : least;
}

/// In grid squares.
constexpr RectF FrameAround(const RectF& field)
{
    return {field.x - 1, field.y - 0.4f, field.width + 2, field.height + 0.8f};
}

/// Moves the first output to the frame of a field that is so wide.
void PlaceOutputBeside(CInst& inst, float fieldWidth);

/// `at` is the component's place on the grid, and the field counts from there.
void DrawFramedField(const CInst& inst, Graphics& graphics, float zoom, PointF at, const RectF& field, Colour frame,
                     Colour paper = kWhite);
