#pragma once

#include "platform/drawing/geometry.h"

#include <vector>

/// The grid points through which a link bends. An index that names no point changes nothing.
class CLinkPoints {
public:
    /// As many as a link's record has room for; further points are refused.
    static constexpr int kMost = 255;

    const std::vector<Point>& All() const { return m_points; }
    int GetCount() const { return m_points.size(); }

    void Add(Point point) { InsertAt(GetCount(), point); }
    void Insert(int before, Point point);
    void Set(int index, Point point);
    void Remove(int index);
    void Offset(Point distance);
    void Clear() { m_points.clear(); }

private:
    bool Has(int index) const { return index >= 0 && index < GetCount(); }
    void InsertAt(int index, Point point);

    std::vector<Point> m_points;
};
