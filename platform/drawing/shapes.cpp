#include "platform/drawing/shapes.h"

Path RoundRectPath(const RectF& box, float corner)
{
    const float c = std::min({corner, box.width, box.height});
    if (!(c > 0))
        return Path::Rectangle(box);

    const float right = box.Right() - c;
    const float bottom = box.Bottom() - c;
    Path path;
    path.AddArc({box.x, box.y, c, c}, 180, 90)
        .AddArc({right, box.y, c, c}, 270, 90)
        .AddArc({right, bottom, c, c}, 0, 90)
        .AddArc({box.x, bottom, c, c}, 90, 90)
        .Close();
    return path;
}

void DrawRoundRect(Graphics& graphics, const Pen& pen, const RectF& box, float corner)
{
    if (graphics.IsVisible(box.Inflated(pen.width)))
        graphics.DrawPath(pen, RoundRectPath(box, corner));
}

void FillRoundRect(Graphics& graphics, const Brush& brush, const RectF& box, float corner)
{
    if (graphics.IsVisible(box))
        graphics.FillPath(brush, RoundRectPath(box, corner));
}

Path TabPath(const RectF& box, RoundEnd end)
{
    const float diameter = box.height;
    Path path;
    if (end == RoundEnd::Right)
        path.LineTo(box.TopLeft())
            .AddArc({box.Right() - diameter, box.y, diameter, diameter}, 270, 180)
            .LineTo({box.x, box.Bottom()});
    else
        path.LineTo(box.BottomRight()).AddArc({box.x, box.y, diameter, diameter}, 90, 180).LineTo({box.Right(), box.y});
    path.Close();
    return path;
}
