#include "components/gui/drawing/graphs.h"

#include "components/gui/displays/graph_frame.h"
#include "model/messages/point_array.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"

#include <cmath>

namespace {

std::vector<PointF> PointsOf(const FloatArray* values, const GraphFrame& frame, const DrawRequest& request)
{
    return values ? frame.VisiblePoints(*values, request.graphics.GetTransform().MeanScale()) : std::vector<PointF>();
}

Path& Join(Path& path, std::span<const PointF> points, bool curved)
{
    return curved ? path.AddCurve(points) : path.AddLines(points);
}

void DrawThrough(Graphics& graphics, const Pen& pen, std::span<const PointF> points, bool curved = false)
{
    Path path;
    graphics.DrawPath(pen, Join(path, points, curved));
}

Pen WithRoundJoins(Pen pen)
{
    pen.join = LineJoin::Round;
    return pen;
}

} // namespace

void CInstDrawGraphDots::Paint(int id, const DrawRequest& request, const RectF& box)
{
    const std::optional<Colour> colour = In(kColour).GetColor(id);
    const float radius = In(kRadius).GetFloat(id) * request.zoom;
    const bool centred = !In(kCentre).IsLinked() || In(kCentre).GetBoolean(id);
    const FloatArray* values = In(kValues).GetFloatArray(id);
    if (!colour || !values || values->size() < 2 || !(radius > 0))
        return;

    // An ellipse takes some microseconds. So very many dots are copies of one, on whole pixels.
    constexpr size_t kMostEllipses = 4000;
    constexpr float kLargestCopy = 100;
    Graphics& graphics = request.graphics;
    const bool areCopies =
        values->size() > kMostEllipses && radius < kLargestCopy && graphics.GetTransform().IsTranslation();
    const int reach = areCopies ? std::ceil(radius) : 0;
    const PointF centre = ToPointF({reach, reach});
    Image dot({2 * reach + 1, 2 * reach + 1}, graphics.GetDensity());
    if (areCopies)
        Graphics(dot).FillEllipse(*colour, RectF{centre.x, centre.y}.Inflated(radius));

    const GraphFrame frame{box, centred};
    for (size_t i = 0; i < values->size(); ++i) {
        const PointF at{box.x + box.width * i / (values->size() - 1), frame.YOf((*values)[i])};
        if (areCopies)
            graphics.DrawImage(dot, at - centre);
        else
            graphics.FillEllipse(*colour, RectF{at.x, at.y}.Inflated(radius));
    }
}

void CInstDrawGraphLines::Paint(int id, const DrawRequest& request, const RectF& box)
{
    const std::optional<Pen> pen = In(kPen).GetPen(id, request.zoom);
    const FloatArray* values = In(kValues).GetFloatArray(id);
    if (!pen || !values || values->empty())
        return;
    const RectF shorter{box.x, box.y, box.width - box.width / values->size(), box.height};
    DrawThrough(request.graphics, WithRoundJoins(*pen), PointsOf(values, {shorter}, request));
}

void CInstDrawGraphLinesCL::Paint(int id, const DrawRequest& request, const RectF& box)
{
    const std::optional<Pen> pen = In(kPen).GetPen(id, request.zoom);
    const GraphFrame frame{box, In(kCentre).GetBoolean(id), In(kLog).GetBoolean(id)};
    const bool curved = In(kCurve).GetBoolean(id);
    const int mode = In(kMode).GetInt(id);
    const std::vector<PointF> points = PointsOf(In(kValues).GetFloatArray(id), frame, request);
    if (!pen || points.empty())
        return;

    if (mode == kSolidFill || mode == kGradientFill) {
        constexpr int kAlphaAtTheBase = 0x1E;
        constexpr PointF kFocus{1, 0.2f};
        const PointF foot{box.x, frame.YOf(0)};
        const Graphics::SavedState saved(request.graphics);
        if (points.size() > box.width / 2) // smoothing a zigzag is slow, and the line covers that edge
            request.graphics.SetSmoothing(Smoothing::None);
        Path below;
        Join(below.LineTo(foot), points, curved).LineTo({points.back().x, foot.y}).Close();
        if (mode == kSolidFill)
            request.graphics.FillPath(pen->colour, below);
        else
            request.graphics.FillPath(
                PathGradient{below, pen->colour.WithAlpha(kAlphaAtTheBase), pen->colour, foot, kFocus}, below);
    }
    DrawThrough(request.graphics, WithRoundJoins(*pen), points, curved);
}

void CInstDrawPALines::Paint(int id, const DrawRequest& request, const RectF& box)
{
    const std::optional<Pen> pen = In(kPen).GetPen(id, request.zoom);
    const GraphFrame frame{box, In(kCentre).GetBoolean(id)};
    const bool curved = In(kCurve).GetBoolean(id);
    const PointArray* array = In(kPoints).GetPointArray(id);
    if (!pen || !array)
        return;

    std::vector<PointF> points;
    for (size_t i = 0; i < array->Count(); ++i) {
        const float across = frame.centred ? (array->x[i] + 1) / 2 : array->x[i];
        points.push_back({box.x + box.width * across, frame.YOf(array->y[i])});
    }
    DrawThrough(request.graphics, *pen, points, curved);
}
