/// The picture that all components share into which one types: a pale field in a frame, with the pins on its sides.
#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

class CInst;
class Graphics;

/// A side of a body that a record or a drag asks for, in grid squares, as far as the grid has room. It may be no
/// number.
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
