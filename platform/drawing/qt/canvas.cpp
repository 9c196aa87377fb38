#include "platform/drawing/qt/canvas.h"

#include "platform/drawing/image.h"
#include "platform/drawing/qt/conversions.h"
#include "platform/drawing/qt/path_gradient.h"
#include "platform/drawing/qt/polyline.h"
#include "platform/drawing/qt/scan_lines.h"
#include "platform/drawing/qt/text_layout.h"

#include <QThreadPool>

/// Qt 6.4 shares out every translucent shape of a hundred runs of pixels among a pool of threads, and waits for them:
/// a drawing of many small shapes takes three times as long for it. There is no switch, but it keeps to one thread
/// when that is said to belong to the pool, and this definition goes before the library's.
bool QThreadPool::contains(const QThread*) const
{
    return true;
}

namespace {

/// Qt has the centres of its pixels at halves; we have them at whole numbers.
constexpr Transform kToPixelCentres = Transform::Translation({0.5f, 0.5f});

/// A hair less for unsmoothed shapes, so that a left or top edge through the centre of a pixel takes that pixel.
constexpr float kHair = 1.0f / 64;
constexpr Transform kToHardPixelCentres = Transform::Translation({0.5f - kHair, 0.5f - kHair});

/// A hair over one pixel: up to one, Qt changes to a cruder stroker with caps and dashes of its own.
constexpr float kThinnestStroke = 1.0001f;

/// Smoothing and the thinnest stroke reach this many pixels beyond a shape.
constexpr float kFringe = 2;

/// Beyond this many pixels a float has lost its fractions and Qt's rasteriser its wits.
constexpr float kLargestShape = 1 << 24;

/// The largest em, in pixels, at which Qt keeps rendered glyphs.
constexpr float kLargestCachedEm = 64;

/// From here on a shape is quicker by polyline.h.
constexpr size_t kManyPoints = 200;

/// In pixels. Qt follows the edges of a stroke however far they lead out of sight, which can take many seconds.
constexpr float kWidestPlainStroke = 500;

/// Within the box it winds around each point as often as before.
QPolygonF Cropped(QPolygonF polygon, const QRectF& box)
{
    const std::pair<QPointF, qreal> sides[] = {
        {{1, 0}, box.left()}, {{-1, 0}, -box.right()}, {{0, 1}, box.top()}, {{0, -1}, -box.bottom()}};
    for (const auto& [inwards, edge] : sides) {
        QPolygonF kept;
        for (int i = 0; i < polygon.size(); ++i) {
            const QPointF from = polygon[i], to = polygon[(i + 1) % polygon.size()];
            const qreal fromDepth = QPointF::dotProduct(from, inwards) - edge;
            const qreal toDepth = QPointF::dotProduct(to, inwards) - edge;
            if (fromDepth >= 0)
                kept << from;
            if ((fromDepth >= 0) != (toDepth >= 0))
                kept << from + (to - from) * (fromDepth / (fromDepth - toDepth));
        }
        polygon = kept;
    }
    return polygon;
}

/// The pixels whose numbers lie in the box, or on its left or top edge.
Rect NumbersWithin(const RectF& box)
{
    return Enclosing(RectF::FromEdges(std::ceil(box.x), std::ceil(box.y), box.Right(), box.Bottom()));
}

QRegion Rasterise(std::span<const PointF> polygon, const Rect& limit)
{
    QRegion region;
    ScanPolygon(polygon, limit, [&](int y, int left, int right) { region += QRect(left, y, right - left, 1); });
    return region;
}

QRegion Combine(const QRegion& clip, const QRegion& shape, ClipMode mode)
{
    switch (mode) {
    case ClipMode::Replace: break;
    case ClipMode::Intersect: return clip & shape;
    case ClipMode::Union: return clip | shape;
    case ClipMode::Complement: return shape - clip;
    case ClipMode::Exclude: return clip - shape;
    case ClipMode::Xor: return clip ^ shape;
    }
    return shape;
}

} // namespace

Canvas::Canvas(Image& image, const Rect& limit)
    : m_density(image.GetDensity()), m_byEdges(Transform::Scaling(m_density, m_density)), m_byCentres(m_byEdges)
{
    m_byCentres.dx = m_byCentres.dy = (m_density - 1) / 2;
    if (m_density != 1)
        m_byEdges.dx = m_byEdges.dy = -kHair; // 10 times 1.6 can come to a little more than 16

    const Rect inside = NumbersWithin(m_byEdges.MapBounds(ToRectF(limit))).Intersected(FromQt(image.Native().rect()));
    if (!inside.IsEmpty() && m_painter.begin(&image.Native())) {
        m_painter.setRenderHint(QPainter::SmoothPixmapTransform);
        m_limit = inside;
        m_state.clip = ToQt(inside);
    }
}

void Canvas::Restore()
{
    m_state = std::move(m_saved.back());
    m_saved.pop_back();
}

void Canvas::Clip(const RectF& box, ClipMode mode)
{
    const Transform transform = m_state.transform.Then(m_byEdges);
    if (transform.m12 != 0 || transform.m21 != 0)
        return Clip(Path::Rectangle(box), mode);

    const RectF inside = transform.MapBounds(box).Intersected(ToRectF(m_limit));
    QRegion shape;
    if (!box.IsEmpty() && !inside.IsEmpty())
        shape = ToQt(NumbersWithin(inside));
    m_state.clip = Combine(m_state.clip, shape, mode);
}

void Canvas::Clip(const Path& shape, ClipMode mode)
{
    const std::vector<PointF> polygon = shape.Transformed(m_state.transform.Then(m_byEdges)).Flattened(kFlatness);
    m_state.clip = Combine(m_state.clip, Rasterise(polygon, m_limit), mode);
}

RectF Canvas::ClipBounds() const
{
    return ToRectF(FromQt(m_state.clip.boundingRect())).Scaled(1 / m_density);
}

bool Canvas::IsVisible(const RectF& box) const
{
    return !Reach(box).IsEmpty();
}

void Canvas::Clear(Colour colour)
{
    if (m_state.clip.isEmpty())
        return;
    QPainter& painter = PainterFor({}, Smoothing::None);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.fillRect(ToQt(m_limit), ToQt(colour));
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

void Canvas::Stroke(Pen pen, const Path& path)
{
    pen.width = std::max(pen.width, kThinnestStroke / m_state.transform.MeanScale());
    if (!IsVisible(path.Bounds().Inflated(kMiterReach * pen.width)) || StrokeAsGraph(pen, path))
        return;
    const QPainterPath course = ToQt(path, m_state.transform);
    if (pen.width * m_state.transform.MeanScale() > kWidestPlainStroke)
        return FillWhatIsInSight(QPainterPathStroker(ToQt(pen)).createStroke(course), pen.colour);
    PainterForLines().strokePath(course, ToQt(pen));
}

void Canvas::StrokeLine(Pen pen, PointF from, PointF to)
{
    const float scale = m_state.transform.MeanScale();
    if (pen.dash != DashStyle::Solid || pen.width * scale > kWidestPlainStroke)
        return Stroke(pen, Path().LineTo(from).LineTo(to));
    pen.width = std::max(pen.width, kThinnestStroke / scale);
    QPainter& painter = PainterForLines();
    painter.setPen(ToQt(pen));
    painter.drawLine(ToQt(from), ToQt(to));
}

void Canvas::FillWhatIsInSight(const QPainterPath& outline, Colour colour)
{
    QPainterPath inSight;
    inSight.setFillRule(outline.fillRule());
    for (const QPolygonF& polygon : outline.toSubpathPolygons(ToQt(ToPainter(PixelsOfLines()))))
        inSight.addPolygon(
            Cropped(polygon, QRectF(m_state.clip.boundingRect()).adjusted(-kFringe, -kFringe, kFringe, kFringe)));
    PainterFor({}, m_state.smoothing).fillPath(inSight, ToQt(colour));
}

bool Canvas::StrokeAsGraph(const Pen& pen, const Path& path)
{
    constexpr float kWidestPen = 4; // in pixels; beyond it one would see that the ends are round

    const Transform transform = PixelsOfLines();
    const float width = pen.width * transform.MeanScale();
    const bool keepsPensRound = transform.m11 == transform.m22 && transform.m12 == -transform.m21;
    if (pen.join != LineJoin::Round || pen.dash != DashStyle::Solid || width > kWidestPen || !keepsPensRound ||
        m_state.smoothing == Smoothing::None || path.IsClosed())
        return false;
    const std::vector<PointF> points = path.Transformed(transform).Flattened(kFlatness);
    if (points.size() < kManyPoints)
        return false;

    const Rect area = Reach(path.Bounds().Inflated(pen.width));
    PainterFor({}, Smoothing::None).drawImage(area.x, area.y, RenderPolyline(points, width, pen.colour, area).Native());
    return true;
}

void Canvas::Fill(const Brush& brush, const Path& path)
{
    if (const RectF bounds = path.Bounds(); IsVisible(bounds) && !FillAsGraph(brush, path))
        PainterForAreas().fillPath(UpToTheEdges(ToQt(path, m_state.transform)), MakeBrush(brush, bounds));
}

QPainterPath Canvas::UpToTheEdges(QPainterPath outline) const
{
    const Transform& t = m_state.transform;
    const QRectF bounds = outline.controlPointRect();
    const auto isOnEdge = [](qreal at, float scale, float shift) { return std::abs(at * scale + shift) < 0.01; };
    const bool atLeft = isOnEdge(bounds.left(), t.m11, t.dx), atTop = isOnEdge(bounds.top(), t.m22, t.dy);
    if ((!atLeft && !atTop) || t.m12 != 0 || t.m21 != 0)
        return outline;
    for (int i = 0; i < outline.elementCount(); ++i) {
        const QPointF point = outline.elementAt(i);
        outline.setElementPositionAt(i, atLeft && isOnEdge(point.x(), t.m11, t.dx) ? (-0.5 - t.dx) / t.m11 : point.x(),
                                     atTop && isOnEdge(point.y(), t.m22, t.dy) ? (-0.5 - t.dy) / t.m22 : point.y());
    }
    return outline;
}

bool Canvas::FillAsGraph(const Brush& brush, const Path& path)
{
    const Colour* colour = std::get_if<Colour>(&brush);
    if (!colour || m_state.smoothing != Smoothing::None)
        return false;
    const std::vector<PointF> points = path.Transformed(PixelsOfAreas()).Flattened(kFlatness);
    if (points.size() < kManyPoints)
        return false;

    const Rect area = Reach(path.Bounds());
    PainterFor({}, Smoothing::None).drawImage(area.x, area.y, RenderPolygon(points, *colour, area).Native());
    return true;
}

void Canvas::DrawText(const TextLayout& layout, float em, Colour colour)
{
    if (!IsVisible(layout.Ink()))
        return;

    QPainter& painter = PainterFor(PixelsOfLines().Then(kToPixelCentres), Smoothing::AntiAlias);
    if (m_state.transform.IsTranslation() && em >= 1 && em * m_density < kLargestCachedEm) {
        painter.setPen(ToQt(colour));
        for (const QGlyphRun& run : layout.Glyphs())
            painter.drawGlyphRun({}, run);
    } else {
        painter.fillPath(layout.Outlines(), ToQt(colour));
    }
    for (const RectF& rule : layout.Rules())
        painter.fillRect(ToQt(rule), ToQt(colour));
}

void Canvas::DrawImage(const Image& image, const RectF& target, const RectF& source, float opacity)
{
    if (!IsVisible(target))
        return;
    const Transform transform = m_state.transform.Then(m_byEdges);
    const QRectF pixels = ToQt(source.Scaled(image.GetDensity()));
    // A picture that was made for this density goes to whole pixels, where it stays sharp.
    const bool isExact = m_density != 1 && image.GetDensity() == m_density && m_state.transform.IsTranslation() &&
                         target.GetSize() == source.GetSize();

    QPainter& painter = PainterFor(isExact ? Transform{} : transform, m_state.smoothing);
    painter.setOpacity(opacity);
    if (const PointF corner = transform.Map(target.TopLeft()); isExact)
        painter.drawImage(QPoint(std::ceil(corner.x), std::ceil(corner.y)), image.Native(), pixels.toRect());
    else
        painter.drawImage(ToQt(target), image.Native(), pixels);
    painter.setOpacity(1);
}

Rect Canvas::Reach(const RectF& box) const
{
    const RectF pixels = PixelsOfLines().MapBounds(box).Inflated(kFringe);
    if (!(pixels.width < kLargestShape && pixels.height < kLargestShape))
        return {};
    const RectF inside = pixels.Intersected(ToRectF(FromQt(m_state.clip.boundingRect())));
    return inside.IsEmpty() ? Rect{} : Enclosing(inside);
}

QBrush Canvas::MakeBrush(const Brush& brush, const RectF& bounds) const
{
    const auto make = [&]<typename Kind>(const Kind& kind) -> QBrush {
        if constexpr (std::is_same_v<Kind, PathGradient>) {
            // Rendered pixel for pixel, so the painter's transform must be undone for it.
            const Rect area = Reach(bounds);
            QBrush texture(RenderPathGradient(kind, PixelsOfAreas(), area).Native());
            texture.setTransform(QTransform::fromTranslate(area.x, area.y) *
                                 ToQt(ToPainter(PixelsOfAreas())).inverted());
            return texture;
        } else {
            return ToQt(kind);
        }
    };
    return std::visit(make, brush);
}

Transform Canvas::PixelsOfAreas() const
{
    return m_state.transform.Then(m_state.smoothing == Smoothing::None ? m_byEdges : m_byCentres);
}

Transform Canvas::ToPainter(const Transform& toPixels) const
{
    return toPixels.Then(m_state.smoothing == Smoothing::None ? kToHardPixelCentres : kToPixelCentres);
}

QPainter& Canvas::PainterFor(const Transform& transform, Smoothing smoothing)
{
    if (m_applied.clip != m_state.clip) {
        // Qt takes a clip through the transform of the moment.
        m_painter.setTransform({});
        m_painter.setClipRegion(m_state.clip);
        m_applied.transform = {};
    }
    if (m_applied.transform != transform)
        m_painter.setTransform(ToQt(transform));
    if (m_applied.smoothing != smoothing)
        m_painter.setRenderHint(QPainter::Antialiasing, smoothing == Smoothing::AntiAlias);
    m_applied = {transform, m_state.clip, smoothing};
    return m_painter;
}
