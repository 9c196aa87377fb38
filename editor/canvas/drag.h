#pragma once

#include "editor/canvas/viewport.h"

#include <string>

class Graphics;

/// A gesture from the press to the release. It edits nothing before Finish, so destroying it is all that cancelling
/// takes. No edit happens while one lives. Points are on the grid.
class Drag {
public:
    virtual ~Drag() = default;

    virtual void Move(PointF to, const Viewport& viewport) = 0;
    /// Only when the pointer has really moved. May throw Refusal.
    virtual void Finish() {}
    /// When it hasn't.
    virtual void Click() {}
    /// Over the picture of the schematic as it still is.
    virtual void Draw(Graphics& graphics, const Viewport& viewport) {}

    /// What the status line says meanwhile. A warning comes first.
    struct Advice {
        std::string hint, warning;
    };
    virtual Advice GetAdvice() const { return {}; }
    /// One that moves the view itself begins at once, and isn't helped by the window's edges.
    virtual bool Scrolls() const { return false; }
};
