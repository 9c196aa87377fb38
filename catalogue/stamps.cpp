/*
 * Draws a list of shapes either directly or by copying an image that was painted from them before.
 * `DrawStamped` chooses the way, `StampOf` finds or paints the image, and `Draw` does the painting
 * for both. The images sit in one static map that all callers share.
 */
#include "catalogue/stamps.h"

#include "platform/drawing/image.h"

#include <cmath>
#include <map>
#include <utility>

namespace {

constexpr int kLargestStampedZoom = 32;

void Draw(Graphics& graphics, std::span<const CSymbElement> shapes, Layer layer, float zoom, PointF origin)
{
    (layer == Layer::Shapes ? DrawElements : DrawElementShadows)(graphics, shapes, zoom, origin);
}

const Image& StampOf(std::span<const CSymbElement> shapes, const Rect& reach, Layer layer, int zoom, float density)
{
    // The key is the address of the first shape, not the contents or the reach, so a list must
    // stay unchanged and come with the same reach each time.
    static std::map<std::pair<const CSymbElement*, Layer>, Image> stamps;
    static std::pair<int, float> scaleOfAll;
    // Images are kept for one scale at a time: going from zoom 16 to 17 and back paints them anew
    // twice.
    if (const std::pair scale(zoom, density); std::exchange(scaleOfAll, scale) != scale)
        stamps.clear();
    Image& stamp = stamps[{shapes.data(), layer}];
    if (stamp.IsNull()) {
        stamp = Image({reach.width * zoom, reach.height * zoom}, density);
        Graphics graphics(stamp);
        // With a reach that starts at -2 and zoom 10, the shapes' (0, 0) lies on pixel 20 of the
        // image, which leaves room for what sticks out to the left and above.
        Draw(graphics, shapes, layer, zoom, -ToPointF(reach.TopLeft() * zoom));
    }
    return stamp;
}

} // namespace

void DrawStamped(Graphics& graphics, std::span<const CSymbElement> shapes, const Rect& reach, Layer layer, float zoom,
                 PointF origin)
{
    const auto isWhole = [](float number) { return number == std::round(number); };
    const Transform& transform = graphics.GetTransform();
    const PointF pixel = transform.Map(origin);
    // On a scaled display, an image goes to whole pixels by itself.
    const bool isOnPixels = graphics.GetDensity() != 1 || (isWhole(pixel.x) && isWhole(pixel.y));
    // `StampOf` takes the zoom as an int, which loses nothing because only whole zooms get there.
    if (zoom >= 1 && zoom <= kLargestStampedZoom && isWhole(zoom) && transform.IsTranslation() && isOnPixels)
        graphics.DrawImage(StampOf(shapes, reach, layer, zoom, graphics.GetDensity()),
                           origin + ToPointF(reach.TopLeft()) * zoom);
    else
        Draw(graphics, shapes, layer, zoom, origin);
}
