#include "catalogue/pin.h"

#include "catalogue/connector_drawing.h"

void Pin::Draw(Graphics& graphics, float zoom, float gridX, float gridY) const
{
    DrawElements(graphics, GetConnectorDrawing(type).shapes, zoom, PointF{gridX, gridY} * zoom);
}

void Pin::DrawShadow(Graphics& graphics, float zoom, int gridX, int gridY) const
{
    DrawElementShadows(graphics, GetConnectorDrawing(type).shapes, zoom, ToPointF({gridX, gridY}) * zoom);
}
