#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

class Graphics;

/// A slim bar that lies over the edge of what it scrolls. It is worked out anew for each use. Lengths are in pixels.
struct ScrollBar {
    static constexpr int kThickness = 12;
    enum class Along { Right, Bottom };

    Rect area; ///< that is scrolled
    Along edge;
    float position, total;

    /// False also while everything is in sight.
    bool Contains(Point pixel) const;
    /// The position at which the thumb's middle lies under the pixel.
    float PositionAt(Point pixel) const;
    Rect GetThumb() const;
    void Draw(Graphics& graphics, Colour colour) const;

private:
    int Length() const { return edge == Along::Right ? area.height : area.width; }
    int ThumbLength() const;
};
