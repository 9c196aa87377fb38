/*
 * Draws a pin by looking up the shapes of its connector type and passing them to `DrawStamped`,
 * with the grid position turned into pixels by the zoom.
 */
#include "catalogue/pin.h"

#include "catalogue/connector_drawing.h"
#include "catalogue/stamps.h"

namespace {

/// Around a pin's centre, its shadow included.
constexpr Rect kReach{-2, -2, 4, 4};

} // namespace

// The position may be fractional; off whole pixels the shapes may be drawn directly.
void Pin::Draw(Graphics& graphics, float zoom, float gridX, float gridY) const
{
    DrawStamped(graphics, GetConnectorDrawing(type).shapes, kReach, Layer::Shapes, zoom, PointF{gridX, gridY} * zoom);
}

void Pin::DrawShadow(Graphics& graphics, float zoom, int gridX, int gridY) const
{
    DrawStamped(graphics, GetConnectorDrawing(type).shapes, kReach, Layer::Shadow, zoom,
                ToPointF({gridX, gridY}) * zoom);
}
