/// Points, sizes, rectangles and affine transforms. The y axis points down, so positive angles turn clockwise.
#pragma once

#include <algorithm>
#include <optional>
#include <span>

template <typename T>
struct BasicPoint {
    T x = 0;
    T y = 0;

    constexpr BasicPoint operator-() const { return {-x, -y}; }
    constexpr BasicPoint operator+(BasicPoint other) const { return {x + other.x, y + other.y}; }
    constexpr BasicPoint operator-(BasicPoint other) const { return {x - other.x, y - other.y}; }
    constexpr BasicPoint operator*(T factor) const { return {x * factor, y * factor}; }
    constexpr BasicPoint operator/(T divisor) const { return {x / divisor, y / divisor}; }
    constexpr bool operator==(const BasicPoint&) const = default;
};

template <typename T>
struct BasicSize {
    T width = 0;
    T height = 0;

    constexpr bool operator==(const BasicSize&) const = default;
};

template <typename T>
struct BasicRect {
    T x = 0;
    T y = 0;
    T width = 0;
    T height = 0;

    static constexpr BasicRect FromEdges(T left, T top, T right, T bottom)
    {
        return {left, top, right - left, bottom - top};
    }

    constexpr T Right() const { return x + width; }
    constexpr T Bottom() const { return y + height; }
    constexpr BasicPoint<T> TopLeft() const { return {x, y}; }
    constexpr BasicPoint<T> BottomRight() const { return {Right(), Bottom()}; }
    constexpr BasicPoint<T> Centre() const { return {x + width / 2, y + height / 2}; }
    constexpr BasicSize<T> GetSize() const { return {width, height}; }

    /// Also true when a side is negative or NaN.
    constexpr bool IsEmpty() const { return !(width > 0 && height > 0); }

    /// All four edges count as inside.
    constexpr bool Contains(BasicPoint<T> point) const
    {
        return point.x >= x && point.x <= Right() && point.y >= y && point.y <= Bottom();
    }

    constexpr BasicRect Moved(BasicPoint<T> by) const { return {x + by.x, y + by.y, width, height}; }
    constexpr BasicRect Scaled(T factor) const { return {x * factor, y * factor, width * factor, height * factor}; }
    constexpr BasicRect Inflated(T by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }

    /// Empty when the two do not overlap.
    constexpr BasicRect Intersected(const BasicRect& other) const
    {
        return FromEdges(std::max(x, other.x), std::max(y, other.y), std::min(Right(), other.Right()),
                         std::min(Bottom(), other.Bottom()));
    }

    /// The smallest rectangle around both. An empty one counts too, by its position.
    constexpr BasicRect United(const BasicRect& other) const
    {
        return FromEdges(std::min(x, other.x), std::min(y, other.y), std::max(Right(), other.Right()),
                         std::max(Bottom(), other.Bottom()));
    }

    constexpr bool operator==(const BasicRect&) const = default;
};

using Point = BasicPoint<int>;
using PointF = BasicPoint<float>;
using Size = BasicSize<int>;
using SizeF = BasicSize<float>;
using Rect = BasicRect<int>;
using RectF = BasicRect<float>;

constexpr PointF ToPointF(Point point)
{
    return {static_cast<float>(point.x), static_cast<float>(point.y)};
}

constexpr RectF ToRectF(const Rect& rect)
{
    return {static_cast<float>(rect.x), static_cast<float>(rect.y), static_cast<float>(rect.width),
            static_cast<float>(rect.height)};
}

/// The smallest rectangle of whole numbers around `rect`, cut to a range in which sums of edges cannot overflow.
Rect Enclosing(const RectF& rect);

/// The smallest rectangle around the points. It is not finite when one of them is not.
RectF BoundsOf(std::span<const PointF> points);

bool IsFinite(const RectF& rect);
float Length(PointF vector);

/// The unit vector that lies `degrees` clockwise from the positive x axis.
PointF Direction(float degrees);

/// An affine map: (x, y) goes to (x m11 + y m21 + dx, x m12 + y m22 + dy).
struct Transform {
    float m11 = 1, m12 = 0;
    float m21 = 0, m22 = 1;
    float dx = 0, dy = 0;

    static constexpr Transform Translation(PointF by) { return {1, 0, 0, 1, by.x, by.y}; }
    static constexpr Transform Scaling(float x, float y) { return {x, 0, 0, y, 0, 0}; }
    static Transform Rotation(float degrees, PointF pivot = {});

    /// This map first, `next` after it.
    constexpr Transform Then(const Transform& next) const
    {
        const PointF xAxis = next.MapVector({m11, m12});
        const PointF yAxis = next.MapVector({m21, m22});
        const PointF origin = next.Map({dx, dy});
        return {xAxis.x, xAxis.y, yAxis.x, yAxis.y, origin.x, origin.y};
    }

    /// None when the map flattens the plane, or isn't finite.
    std::optional<Transform> Inverted() const;

    /// The same map for coordinates that are `zoom` times as large.
    constexpr Transform Zoomed(float zoom) const { return {m11, m12, m21, m22, dx * zoom, dy * zoom}; }

    constexpr PointF Map(PointF point) const { return MapVector(point) + PointF{dx, dy}; }

    /// Scales and rotates, but does not move.
    constexpr PointF MapVector(PointF v) const { return {v.x * m11 + v.y * m21, v.x * m12 + v.y * m22}; }

    /// The smallest upright rectangle around the mapped one.
    RectF MapBounds(const RectF& rect) const;

    /// The factor by which lengths grow, on average over the directions.
    float MeanScale() const;

    constexpr bool IsTranslation() const { return m11 == 1 && m12 == 0 && m21 == 0 && m22 == 1; }

    constexpr bool operator==(const Transform&) const = default;
};
