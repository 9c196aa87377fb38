// A link on the schematic: a curve that keeps clear of both pins, an arrow head, and dashes that count its order.

#include "catalogue/connector_drawing.h"
#include "model/wiring/link.h"
#include "model/wiring/link_curve.h"
#include "platform/drawing/graphics.h"
#include "platform/files/settings.h"

namespace {

constexpr Colour kShade{0x80000000};
constexpr Colour kFrozen{0x60FF4040};
constexpr float kClearOfStart = 1.2f, kClearOfEnd = 2.05f;

Colour OnWhitePaper(Colour colour)
{
    switch (colour.WithAlpha(255).argb) {
    case 0xFFFFFFFF: return {0x80C0C0C0};
    case 0xFFFFFF80: return {0x80E6E65A};
    default: return colour.WithAlpha(255);
    }
}

Path Disc(PointF centre, float radius)
{
    return Path::Ellipse(RectF{centre.x, centre.y, 0, 0}.Inflated(radius));
}

/// One end of the curve, and the way in which the curve leaves it.
struct Ray {
    PointF origin, direction;

    Ray(PointF from, PointF towards) : origin(from), direction((towards - from) / Length(towards - from)) {}
    PointF At(float distance) const { return origin + direction * distance; }
};

void DrawOrderMarks(Graphics& graphics, float zoom, const Ray& ray, float clearance, int count)
{
    const float dash = zoom / 3, step = dash + zoom / 10;
    for (int mark = 0; mark < count; ++mark) {
        const float distance = clearance * zoom + mark * step;
        graphics.DrawLine({kShade, 0.5f * zoom}, ray.At(distance + 1), ray.At(distance + dash));
    }
}

Path CurveOf(const CLink& link, float zoom)
{
    std::vector<PointF> points{ToPointF(link.Start().GetPos()) * zoom};
    for (const Point bend : link.BendPoints().All())
        points.push_back(ToPointF(bend) * zoom);
    points.push_back(ToPointF(link.End().GetPos()) * zoom);

    return LinkCurve(points);
}

void DrawCurve(Graphics& graphics, float zoom, const CLink& link, const Pen& pen)
{
    if (link.Start().GetPos() == link.End().GetPos())
        return;
    const Path curve = CurveOf(link, zoom);
    const std::vector<PointF> course = curve.Flattened(zoom);
    const Ray fromStart(course[0], course[1]), fromEnd(course.back(), course[course.size() - 2]);
    if (link.BendPoints().GetCount() == 0) { // the usual link needs no clip, which costs more than all the rest
        if (Length(fromEnd.origin - fromStart.origin) > (kClearOfStart + kClearOfEnd) * zoom)
            graphics.DrawLine(pen, fromStart.At(kClearOfStart * zoom), fromEnd.At(kClearOfEnd * zoom));
    } else {
        const Graphics::SavedState saved(graphics);
        graphics.Clip(Disc(fromStart.origin, kClearOfStart * zoom), ClipMode::Exclude);
        graphics.Clip(Disc(fromEnd.origin, kClearOfEnd * zoom), ClipMode::Exclude);
        graphics.DrawPath(pen, curve);
    }
    graphics.DrawArrow({pen.colour, 0.5f * zoom}, fromEnd.At(2.04f * zoom), fromEnd.At(1.19f * zoom));
    DrawOrderMarks(graphics, zoom, fromStart, kClearOfStart, link.GetOrders().start);
    DrawOrderMarks(graphics, zoom, fromEnd, 2.2f, link.GetOrders().end);
}

} // namespace

Path LinkCurve(std::span<const PointF> points)
{
    return Path().AddCurve(points, points.size() > 2 ? GetAppSettings().linkCurvature : 0);
}

void CLink::Draw(Graphics& graphics, float zoom, Paper paper) const
{
    const Colour colour = GetConnectorDrawing(Start().GetType()).colour;
    const Pen pen = IsFrozen() ? Pen{kFrozen, 0.3f * zoom, DashStyle::Dash}
                               : Pen{paper == Paper::White ? OnWhitePaper(colour) : colour, 0.3f * zoom};
    DrawCurve(graphics, zoom, *this, pen);
}

std::vector<PointF> CLink::GetCourse(float zoom) const
{
    return CurveOf(*this, zoom).Flattened(zoom);
}
