#include "components/gui/drawing/transforms.h"

#include "model/messages/draw_request.h"
#include "model/messages/mouse_message.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/region.h"
#include "platform/scope.h"

void ViewTransform::L2R_Draw(int id, const DrawRequest& request, int in)
{
    const Transform outwards = Outwards().Zoomed(request.zoom);
    const std::optional<Transform> inwards = outwards.Inverted();
    if (!inwards)
        return Out(kView).Draw(id, request);

    const Graphics::SavedState saved(request.graphics);
    request.graphics.PrependTransform(
        Transform::Translation(request.origin).Then(outwards).Then(Transform::Translation(-request.origin)));
    DrawRequest inner = request;
    if (inner.update)
        inner.update = inwards->MapBounds(*inner.update);
    Out(kView).Draw(id, inner);
}

void ViewTransform::L2R_MouseEvent(int id, CMouseMsg& message, int in)
{
    // A drag that is under way must hear its end, whatever has become of the map.
    const std::optional<PointF> inner = Inwards(message.point);
    if (!inner && !message.IsCaptured())
        return;
    const ScopedValue moved(message.point, inner.value_or(message.point));
    Out(kView).MouseEvent(id, message);
}

bool ViewTransform::L2R_HitTest(int id, PointF point, int in)
{
    const std::optional<PointF> inner = Inwards(point);
    return inner && Out(kView).HitTest(id, *inner);
}

std::optional<int> ViewTransform::L2R_GetMouseCursor(int id, PointF point, int in)
{
    const std::optional<PointF> inner = Inwards(point);
    return inner ? Out(kView).GetMouseCursor(id, *inner) : std::nullopt;
}

void ViewTransform::R2L_InvalidateArea(int id, const Region& region, int out)
{
    if (const Transform outwards = Outwards(); outwards.Inverted())
        In(kView).InvalidateArea(id, region.Transformed(outwards));
}

std::optional<RectF> ViewTransform::R2L_GetWndArea(int id, const RectF& area, int)
{
    const Transform outwards = Outwards();
    if (!outwards.Inverted())
        return In(kView).GetWndArea(id, area);
    // An edit box isn't turned: it opens upright where its middle is drawn, and as large.
    const PointF corner = outwards.Map(area.TopLeft()), middle = outwards.Map(area.Centre());
    const float width = Length(outwards.Map({area.Right(), area.y}) - corner),
                height = Length(outwards.Map({area.x, area.Bottom()}) - corner);
    return In(kView).GetWndArea(id, {middle.x - width / 2, middle.y - height / 2, width, height});
}

std::optional<PointF> ViewTransform::Inwards(PointF point) const
{
    const std::optional<Transform> inwards = Outwards().Inverted();
    return inwards ? std::optional(inwards->Map(point)) : std::nullopt;
}
