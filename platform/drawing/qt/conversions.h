/// The drawing values as Qt's painter wants them.
#pragma once

#include "platform/drawing/brush.h"
#include "platform/drawing/pen.h"

#include <QBrush>
#include <QPainterPath>
#include <QPen>
#include <QTransform>

/// How far the tip of a sharp corner may stand out, in pen widths.
inline constexpr float kMiterReach = 5;

inline QPointF ToQt(PointF point)
{
    return {point.x, point.y};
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

QPainterPath ToQt(const Path& path);
QPen ToQt(const Pen& pen);
QBrush ToQt(const LinearGradient& gradient);
QBrush ToQt(const Hatch& hatch);
