#include "catalogue/pin.h"

#include "catalogue/connector_drawing.h"
#include "platform/drawing/image.h"

#include <cmath>
#include <map>

namespace {

enum class Layer { Shadow, Pin };

constexpr int kLargestStampedZoom = 32;
/// In grid units from a pin's centre, its shadow included.
constexpr int kReach = 2;

void DrawShapes(Graphics& graphics, ConnectorType type, Layer layer, float zoom, PointF centre)
{
    (layer == Layer::Pin ? DrawElements : DrawElementShadows)(graphics, GetConnectorDrawing(type).shapes, zoom, centre);
}

const Image& StampOf(ConnectorType type, Layer layer, int zoom)
{
    static std::map<std::tuple<ConnectorType, Layer, int>, Image> stamps;
    Image& stamp = stamps[{type, layer, zoom}];
    if (stamp.IsNull()) {
        const int reach = kReach * zoom + 1;
        stamp = Image({2 * reach, 2 * reach});
        Graphics graphics(stamp);
        DrawShapes(graphics, type, layer, zoom, ToPointF(stamp.Bounds().Centre()));
    }
    return stamp;
}

/// Pins are most of a schematic's strokes, and those of a type are all alike wherever they fall on whole pixels.
void DrawOrStamp(Graphics& graphics, ConnectorType type, Layer layer, float zoom, PointF centre)
{
    const auto isWhole = [](float number) { return number == std::round(number); };
    const Transform& transform = graphics.GetTransform();
    const PointF pixel = transform.Map(centre);
    if (zoom >= 1 && zoom <= kLargestStampedZoom && isWhole(zoom) && transform.IsTranslation() && isWhole(pixel.x) &&
        isWhole(pixel.y)) {
        const Image& stamp = StampOf(type, layer, zoom);
        graphics.DrawImage(stamp, centre - ToPointF(stamp.Bounds().Centre()));
    } else {
        DrawShapes(graphics, type, layer, zoom, centre);
    }
}

} // namespace

void Pin::Draw(Graphics& graphics, float zoom, float gridX, float gridY) const
{
    DrawOrStamp(graphics, type, Layer::Pin, zoom, PointF{gridX, gridY} * zoom);
}

void Pin::DrawShadow(Graphics& graphics, float zoom, int gridX, int gridY) const
{
    DrawOrStamp(graphics, type, Layer::Shadow, zoom, ToPointF({gridX, gridY}) * zoom);
}
