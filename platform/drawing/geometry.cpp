#include "platform/drawing/geometry.h"

#include "platform/drawing/region.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace {

constexpr float kFarthestEdge = 1 << 24;

int ToEdge(float whole)
{
    return std::isnan(whole) ? 0 : static_cast<int>(std::clamp(whole, -kFarthestEdge, kFarthestEdge));
}

} // namespace

Rect Enclosing(const RectF& rect)
{
    return Rect::FromEdges(ToEdge(std::floor(rect.x)), ToEdge(std::floor(rect.y)), ToEdge(std::ceil(rect.Right())),
                           ToEdge(std::ceil(rect.Bottom())));
}

RectF BoundsOf(std::span<const PointF> points)
{
    if (points.empty())
        return {};
    PointF least = points.front();
    PointF most = least;
    for (const PointF point : points) {
        if (std::isunordered(point.x, point.y))
            return {0, 0, std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::quiet_NaN()};
        least = {std::min(least.x, point.x), std::min(least.y, point.y)};
        most = {std::max(most.x, point.x), std::max(most.y, point.y)};
    }
    return RectF::FromEdges(least.x, least.y, most.x, most.y);
}

bool IsFinite(const RectF& rect)
{
    return std::isfinite(rect.Right()) && std::isfinite(rect.Bottom());
}

float Length(PointF vector)
{
    return std::hypot(vector.x, vector.y);
}

PointF Direction(float degrees)
{
    const double radians = degrees * std::numbers::pi / 180;
    return {static_cast<float>(std::cos(radians)), static_cast<float>(std::sin(radians))};
}

Transform Transform::Rotation(float degrees, PointF pivot)
{
    const auto [cosine, sine] = Direction(degrees);
    return Translation(-pivot).Then({cosine, sine, -sine, cosine, pivot.x, pivot.y});
}

std::optional<Transform> Transform::Inverted() const
{
    const float determinant = m11 * m22 - m12 * m21;
    if (!std::isnormal(determinant) || !std::isfinite(dx + dy))
        return {};
    return Translation({-dx, -dy}).Then({m22 / determinant, -m12 / determinant, -m21 / determinant, m11 / determinant});
}

RectF Transform::MapBounds(const RectF& rect) const
{
    return Region(rect).Transformed(*this).Bounds();
}

float Transform::MeanScale() const
{
    return std::sqrt(std::abs(m11 * m22 - m12 * m21));
}
