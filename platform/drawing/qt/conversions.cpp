/*
 * Turns paths, pens, gradients and hatches into the objects that Qt paints with. A path arrives
 * there as straight lines only, so no curve is left for Qt to flatten more coarsely. Nothing is
 * kept between calls.
 */
#include "platform/drawing/qt/conversions.h"

#include <QImage>

#include <cmath>

namespace {

/// Qt's own named styles have wider gaps.
QList<qreal> DashPattern(DashStyle style)
{
    switch (style) {
    case DashStyle::Solid: break;
    case DashStyle::Dash: return {3, 1};
    case DashStyle::Dot: return {1, 1};
    case DashStyle::DashDot: return {3, 1, 1, 1};
    case DashStyle::DashDotDot: return {3, 1, 1, 1, 1, 1};
    case DashStyle::LongDash: return {4, 1};
    }
    return {};
}

} // namespace

QPainterPath ToQt(const Path& path, const Transform& view)
{
    // The tolerance counts in the path's own units, hence the division: at a scale of 4 it is
    // 0.01, which the view enlarges to 0.04 pixels.
    const std::vector<PointF> polyline = path.Flattened(kFlatness / view.MeanScale());
    QPainterPath result;
    if (polyline.size() < 2)
        return result;

    result.reserve(std::ssize(polyline) + 1);
    result.moveTo(ToQt(polyline.front()));
    for (const PointF point : std::span(polyline).subspan(1))
        result.lineTo(ToQt(point));
    if (path.IsClosed())
        result.closeSubpath();
    return result;
}

QPen ToQt(const Pen& pen)
{
    QPen result(ToQt(pen.colour), pen.width, Qt::SolidLine, pen.cap == LineCap::Round ? Qt::RoundCap : Qt::FlatCap,
                pen.join == LineJoin::Round ? Qt::RoundJoin : Qt::MiterJoin);
    result.setMiterLimit(kMiterReach);
    if (pen.dash != DashStyle::Solid)
        result.setDashPattern(DashPattern(pen.dash));
    return result;
}

QBrush ToQt(const LinearGradient& gradient)
{
    const RectF& box = gradient.box;
    const PointF direction = Direction(std::isfinite(gradient.angle) ? gradient.angle : 0);
    // Half the box's extent along the direction, so that the end colours fall on its outermost
    // corners: 100 by 50 with a direction of (0.6, 0.8) gives (60 + 40) / 2 = 50, and so (30, 40).
    const PointF toEnd = direction * (std::abs(box.width * direction.x) + std::abs(box.height * direction.y)) / 2;

    QLinearGradient result(ToQt(box.Centre() - toEnd), ToQt(box.Centre() + toEnd));
    result.setStops({{0, ToQt(gradient.from)}, {1, ToQt(gradient.to)}});
    return result;
}

QBrush ToQt(const Hatch& hatch)
{
    constexpr int kPeriod = 8;
    QImage tile(kPeriod, kPeriod, QImage::Format_ARGB32);
    for (int y = 0; y < kPeriod; ++y) {
        // The sum is constant along a diagonal and wraps at the tile's size, so the stripes run on
        // unbroken into the next tile.
        for (int x = 0; x < kPeriod; ++x)
            tile.setPixel(x, y, (x + y) % kPeriod < kPeriod / 2 ? hatch.stripe.argb : hatch.gap.argb);
    }
    return tile;
}
