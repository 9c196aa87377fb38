#pragma once

#include <algorithm>
#include <vector>

/// What travels on Point Array connectors.
struct PointArray {
    std::vector<float> x, y;

    size_t Count() const { return std::min(x.size(), y.size()); }
};
