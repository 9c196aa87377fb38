#pragma once

#include "editor/canvas/viewport.h"

class Graphics;

/// A gesture from the press to the release. It changes nothing before Finish, so destroying it is all that cancelling
/// takes. No edit happens while one lives. Points are on the grid.
class Drag {
public:
    virtual ~Drag() = default;

    virtual void Move(PointF to) = 0;
    /// Only when the pointer has really moved. May throw Refusal.
    virtual void Finish() = 0;
    /// Over the picture of the schematic as it still is.
    virtual void Draw(Graphics& graphics, const Viewport& viewport) = 0;
};
