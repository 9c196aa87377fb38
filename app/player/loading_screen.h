#pragma once

#include "platform/drawing/graphics.h"

/// What the window shows until the schematic is there: a bar, and above it the logo.
struct LoadingScreen {
    bool showsLogo = true;
    float done = 0; ///< From 0 to 1.

    void Draw(Graphics& graphics, Size window) const;

    /// The only pixels that change as the load goes on.
    static Rect GetBar(Size window);
};
