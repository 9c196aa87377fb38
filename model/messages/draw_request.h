#pragma once

#include "platform/drawing/geometry.h"

#include <optional>

class CInstReference;
class Graphics;

/// What travels down View connectors when a front panel is painted. A component that changes it passes on a copy.
struct DrawRequest {
    Graphics& graphics;
    float zoom;                       ///< pixels a grid square
    PointF origin = {};               ///< the view's point p is drawn at the pixel p * zoom - origin
    std::optional<RectF> update = {}; ///< what needs painting, in the view's zoomed coordinates; else everything

    CInstReference* reference = nullptr; ///< on whose behalf the panel is painted
    bool yieldsToMidi = false;           ///< nothing else is under way, so notes may be played between two shapes

    PointF ToPixels(PointF point) const { return point * zoom - origin; }
    RectF ToPixels(const RectF& area) const { return area.Scaled(zoom).Moved(-origin); }
};
