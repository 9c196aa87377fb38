#pragma once

#include "platform/drawing/geometry.h"

#include <vector>

/// Where the values of an array come to lie in a box.
struct GraphFrame {
    static constexpr float kOctaves = 10;

    RectF box;
    bool centred = true; ///< values run from -1 to 1, else from 0 to 1
    bool logX = false;   ///< ten octaves across the width

    /// From 0 at the left edge to 1 at the right, for a share of the array.
    double Across(double share) const;
    float YOf(float value) const;

    /// The first value lies on the left edge, and the last on the right. Of those that share a column of pixels only
    /// the two extremes show, so a long array costs no more to draw than a short one. `scale` is the pixels that a
    /// unit of the box takes. A value that isn't finite gives a point that isn't.
    std::vector<PointF> VisiblePoints(std::span<const float> values, float scale = 1) const;
};
