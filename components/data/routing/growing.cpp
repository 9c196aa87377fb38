#include "components/data/routing/growing.h"

#include "catalogue/connector_drawing.h"
#include "catalogue/palette.h"
#include "catalogue/shape.h"
#include "model/wiring/stream_types.h"

void DrawGrownBox(Graphics& graphics, float zoom, PointF at, SizeF body)
{
    const CSymbElement box[] = {CSymbRoundRect{{0, 0, body.width, body.height}, palette::kBoxGrey}};
    DrawElementShadows(graphics, box, zoom, at * zoom);
    DrawElements(graphics, box, zoom, at * zoom);
}

void DrawnRoute::Draw(Graphics& graphics, float zoom, PointF boxAt, ConnectorType type) const
{
    constexpr Colour kUntyped{0xC8404040};
    constexpr float kWidth = 0.4f;
    const auto pixelOf = [&](const Connector& end) { return (boxAt + ToPointF(end.GetPinOffset())) * zoom; };
    const Colour colour = IsSettled(type) ? GetConnectorDrawing(type).colour : kUntyped;
    graphics.DrawLine({colour, kWidth * zoom}, pixelOf(from), pixelOf(to));
}
