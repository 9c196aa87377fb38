#pragma once

#include "platform/drawing/geometry.h"

#include <vector>

/// One figure of lines and curves. Each piece is joined to the end of the one before by a straight line. Where the
/// figure crosses itself, filling alternates.
class Path {
public:
    static Path Rectangle(const RectF& box);
    static Path Ellipse(const RectF& box);

    /// The first point of an empty path only starts it.
    Path& LineTo(PointF point);
    Path& AddLines(std::span<const PointF> points);

    /// A piece of the ellipse in `box`, between two rays from its centre; degrees, clockwise from three o'clock.
    Path& AddArc(const RectF& box, float startAngle, float sweepAngle);

    /// A cardinal spline through all the points; tension 0 gives straight lines.
    Path& AddCurve(std::span<const PointF> points, float tension = 0.5f);

    Path& Close();
    bool IsClosed() const { return m_closed; }

    /// A box that the figure stays within; curves need not touch it.
    RectF Bounds() const { return BoundsOf(m_points); }

    Path Transformed(const Transform& transform) const;

    /// The figure as a polyline that strays from it by no more than `tolerance`.
    std::vector<PointF> Flattened(float tolerance) const;

private:
    enum class Segment : unsigned char {
        Line,  ///< Takes one point: its end.
        Cubic, ///< Takes three: two control points and its end.
    };

    void CubicTo(PointF control1, PointF control2, PointF end);

    std::vector<PointF> m_points; ///< The start, then the points that the segments take.
    std::vector<Segment> m_segments;
    bool m_closed = false;
};
