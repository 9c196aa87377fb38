#pragma once

#include "platform/drawing/geometry.h"

#include <vector>

/// The grid points through which a link bends.
class CLinkPoints {
public:
    /// As many as a link's record has room for; further points are refused.
    static constexpr int kMost = 255;

    const std::vector<Point>& All() const { return m_points; }
    int GetCount() const { return m_points.size(); }
    void Clear() { m_points.clear(); }

    /// A point beyond the grid wraps.
    void Add(Point point)
    {
        if (GetCount() < kMost)
            m_points.push_back({point.x & 0xFF, point.y & 0xFF});
    }

private:
    std::vector<Point> m_points;
};
