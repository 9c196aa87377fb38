#include "model/wiring/link_points.h"

namespace {

Point OnGrid(Point point)
{
    return {point.x & 0xFF, point.y & 0xFF};
}

} // namespace

void CLinkPoints::InsertAt(int index, Point point)
{
    if (GetCount() < kMost)
        m_points.insert(m_points.begin() + index, OnGrid(point));
}

void CLinkPoints::Insert(int before, Point point)
{
    if (Has(before))
        InsertAt(before, point);
}

void CLinkPoints::Set(int index, Point point)
{
    if (Has(index))
        m_points[index] = OnGrid(point);
}

void CLinkPoints::Remove(int index)
{
    if (Has(index))
        m_points.erase(m_points.begin() + index);
}

void CLinkPoints::Offset(Point distance)
{
    for (Point& point : m_points)
        point = OnGrid(point + distance);
}
