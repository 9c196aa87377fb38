#include "platform/drawing/path.h"

#include "platform/drawing/region.h"

#include <cmath>
#include <numbers>

namespace {

constexpr double kPi = std::numbers::pi;
constexpr float kFullTurn = 360;
constexpr float kMostFlatteningSteps = 1024;

/// The t for which (a cos t, b sin t) lies on the ray at `degrees`. It stays in the ray's own turn and quadrant.
double EllipseParameter(const RectF& box, double degrees)
{
    const double ray = degrees * kPi / 180;
    const double parameter = std::atan2(box.width * std::sin(ray), box.height * std::cos(ray));
    return ray + std::remainder(parameter - ray, 2 * kPi);
}

void FlattenCubic(std::span<const PointF, 4> p, float tolerance, std::vector<PointF>& polyline)
{
    // A chord over 1/n of the curve strays by at most 3/4 of the larger second difference, divided by n squared.
    const float bend = std::max(Length(p[0] - p[1] * 2 + p[2]), Length(p[1] - p[2] * 2 + p[3]));
    const float needed = std::ceil(std::sqrt(0.75f * bend / tolerance));
    const int steps = needed > 1 ? static_cast<int>(std::min(needed, kMostFlatteningSteps)) : 1;
    for (int step = 1; step < steps; ++step) {
        const float t = static_cast<float>(step) / static_cast<float>(steps);
        const float u = 1 - t;
        polyline.push_back(p[0] * (u * u * u) + p[1] * (3 * u * u * t) + p[2] * (3 * u * t * t) + p[3] * (t * t * t));
    }
    polyline.push_back(p[3]);
}

} // namespace

Path Path::Rectangle(const RectF& box)
{
    Path path;
    if (!box.IsEmpty())
        path.AddLines(Region(box).Corners()).Close();
    return path;
}

Path Path::Ellipse(const RectF& box)
{
    Path path;
    path.AddArc(box, 0, kFullTurn).Close();
    return path;
}

Path& Path::LineTo(PointF point)
{
    if (!m_points.empty()) {
        if (point == m_points.back())
            return *this;
        m_segments.push_back(Segment::Line);
    }
    m_points.push_back(point);
    return *this;
}

Path& Path::AddLines(std::span<const PointF> points)
{
    for (const PointF point : points)
        LineTo(point);
    return *this;
}

Path& Path::AddArc(const RectF& box, float startAngle, float sweepAngle)
{
    if (box.IsEmpty() || !IsFinite(box) || !std::isfinite(startAngle) || std::isnan(sweepAngle))
        return *this;

    const auto pointAt = [&](double t) {
        return box.Centre() + PointF{float(box.width / 2 * std::cos(t)), float(box.height / 2 * std::sin(t))};
    };
    const auto tangentAt = [&](double t) {
        return PointF{float(-box.width / 2 * std::sin(t)), float(box.height / 2 * std::cos(t))};
    };

    const double startRay = std::fmod(startAngle, kFullTurn);
    const double start = EllipseParameter(box, startRay);
    const double sweep = EllipseParameter(box, startRay + std::clamp(sweepAngle, -kFullTurn, kFullTurn)) - start;

    // One cubic serves for a quarter turn, and for a quarter turn and a rounding error.
    const int pieces = static_cast<int>(std::ceil(std::abs(sweep) / (kPi / 2 + 1e-6)));
    const double step = sweep / std::max(pieces, 1);
    const auto reach = static_cast<float>(4.0 / 3.0 * std::tan(step / 4));

    LineTo(pointAt(start));
    for (int piece = 0; piece < pieces; ++piece) {
        const double from = start + piece * step;
        const double to = from + step;
        CubicTo(pointAt(from) + tangentAt(from) * reach, pointAt(to) - tangentAt(to) * reach, pointAt(to));
    }
    return *this;
}

Path& Path::AddCurve(std::span<const PointF> points, float tension)
{
    if (points.empty())
        return *this;

    const auto reachAt = [&](std::size_t i) {
        const PointF before = points[i == 0 ? i : i - 1];
        const PointF after = points[i + 1 == points.size() ? i : i + 1];
        return (after - before) * (tension / 3);
    };

    LineTo(points.front());
    for (std::size_t i = 1; i < points.size(); ++i)
        CubicTo(points[i - 1] + reachAt(i - 1), points[i] - reachAt(i), points[i]);
    return *this;
}

Path& Path::Close()
{
    m_closed = true;
    return *this;
}

Path Path::Transformed(const Transform& transform) const
{
    Path result = *this;
    for (PointF& point : result.m_points)
        point = transform.Map(point);
    return result;
}

std::vector<PointF> Path::Flattened(float tolerance) const
{
    if (m_points.empty())
        return {};

    std::vector<PointF> polyline{m_points.front()};
    std::span<const PointF> rest = m_points;
    for (const Segment segment : m_segments) {
        if (segment == Segment::Line)
            polyline.push_back(rest[1]);
        else
            FlattenCubic(rest.first<4>(), tolerance, polyline);
        rest = rest.subspan(segment == Segment::Line ? 1 : 3);
    }
    return polyline;
}

void Path::CubicTo(PointF control1, PointF control2, PointF end)
{
    m_points.insert(m_points.end(), {control1, control2, end});
    m_segments.push_back(Segment::Cubic);
}
