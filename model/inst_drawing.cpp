// The standard picture of a component on the schematic.

#include "catalogue/symbol.h"
#include "model/inst.h"
#include "platform/drawing/labels.h"
#include "platform/drawing/shapes.h"
#include "platform/text/numbers.h"

namespace {

constexpr Colour kSupersededColour{0xC0FF6040};
constexpr float kLabelRise = 1.5f;
constexpr float kLabelSize = 1.1f;

Point Truncated(PointF point)
{
    return {TruncateToInt(point.x), TruncateToInt(point.y)};
}

} // namespace

Rect CInst::GetRect(float zoom) const
{
    return ToPixels(m_symbol.GetBounds(), zoom);
}

Rect CInst::ToPixels(const Rect& body, float zoom) const
{
    const Rect grid = body.Moved(GetPos());
    const auto pixels = [&](int squares) { return TruncateToInt(double{zoom} * squares); };
    return {pixels(grid.x), pixels(grid.y), pixels(grid.width), pixels(grid.height)};
}

void CInst::Draw(Graphics& graphics, float zoom)
{
    DrawBox(graphics, zoom, ToPointF(GetPos()));
}

void CInst::DrawSymbol(Graphics& graphics, float zoom, Point at)
{
    constexpr Pen kSelectionPen{Colour{0xFF00FF00}, 3};
    if (const Rect rect = GetRect(1).Moved(at - GetPos()); rect != m_symbol.GetBounds().Moved(at)) // it has grown
        graphics.DrawRectangle(kSelectionPen, ToRectF(rect).Scaled(zoom));
    else
        m_symbol.DrawOutline(graphics, zoom, at.x, at.y);
    DrawLabel(graphics, zoom, ToPointF(at)); // a box's frame would run through it
}

void CInst::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    DrawShadows(graphics, zoom, at);
    m_symbol.DrawShapes(graphics, zoom, Truncated(at).x, Truncated(at).y);
    if (m_symbol.HasTag(Tag::Superseded)) {
        const RectF bounds = ToRectF(m_symbol.GetBounds());
        const RectF frame{at.x, at.y, bounds.width - 2, bounds.height};
        DrawRoundRect(graphics, {kSupersededColour, zoom / 4, DashStyle::Dot}, frame.Scaled(zoom), zoom);
    }
    DrawConnectors(graphics, zoom, at);
    DrawLabel(graphics, zoom, at);
}

void CInst::DrawShadows(Graphics& graphics, float zoom, PointF at) const
{
    m_symbol.DrawShadows(graphics, zoom, Truncated(at).x, Truncated(at).y);
    DrawPinShadows(graphics, zoom, at);
}

void CInst::DrawPinShadows(Graphics& graphics, float zoom, PointF at) const
{
    for (const auto& output : m_outputs)
        output->DrawPinShadow(graphics, zoom, at);
    for (const auto& input : m_inputs)
        input->DrawPinShadow(graphics, zoom, at);
}

void CInst::DrawConnectors(Graphics& graphics, float zoom, PointF at) const
{
    for (const auto& output : m_outputs)
        output->DrawPin(graphics, zoom, at);
    for (const auto& input : m_inputs)
        input->DrawPin(graphics, zoom, at);
}

void CInst::DrawLabel(Graphics& graphics, float zoom, PointF at) const
{
    DrawNameTag(graphics, m_label, PointF{at.x, at.y - kLabelRise} * zoom, kLabelSize * zoom, GetRect(zoom).width);
}
