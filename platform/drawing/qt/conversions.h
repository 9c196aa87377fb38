/// The drawing values as Qt's painter wants them.
#pragma once

#include "platform/drawing/brush.h"
#include "platform/drawing/pen.h"

#include <QBrush>
#include <QPainterPath>
#include <QPen>
#include <QTransform>

/// How many pixels a flattened curve may stray. Left to itself Qt allows a quarter, and small knobs get corners.
inline constexpr float kFlatness = 0.04f;

/// How far the tip of a sharp corner may stand out, in pen widths.
inline constexpr float kMiterReach = 5;

inline QPointF ToQt(PointF point)
{
    return {point.x, point.y};
}

inline QPoint ToQt(Point point)
{
    return {point.x, point.y};
}

inline Point FromQt(QPoint point)
{
    return {point.x(), point.y()};
}

inline QRectF ToQt(const RectF& rect)
{
    return {rect.x, rect.y, rect.width, rect.height};
}

inline QRect ToQt(const Rect& rect)
{
    return {rect.x, rect.y, rect.width, rect.height};
}

inline Rect FromQt(const QRect& rect)
{
    return {rect.x(), rect.y(), rect.width(), rect.height()};
}

inline QColor ToQt(Colour colour)
{
    return QColor::fromRgba(colour.argb);
}

inline QTransform ToQt(const Transform& t)
{
    return {t.m11, t.m12, t.m21, t.m22, t.dx, t.dy};
}

/// Flattened finely enough to be seen through `view`, which is not applied.
QPainterPath ToQt(const Path& path, const Transform& view);

QPen ToQt(const Pen& pen);
QBrush ToQt(const LinearGradient& gradient);
QBrush ToQt(const Hatch& hatch);
