/*
 * Renders a gradient that runs from a boundary to a centre, pixel for pixel, into an image the
 * size of the area asked for. The boundary is flattened and cut into triangles around the centre,
 * whose corners are mapped to pixels. The shader then interpolates a blend across each triangle
 * and looks up its colour in a table made beforehand.
 */
#include "platform/drawing/qt/path_gradient.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/drawing/qt/scan_lines.h"

#include <QImage>

#include <array>

namespace {

constexpr int kLastShade = 255;

/// A corner of a triangle, and how far it lies on the way from the centre colour (0) to the boundary colour (1).
struct Vertex {
    PointF position;
    float blend;
};

/// Paints triangles whose colour changes evenly between their corners.
class Shader {
public:
    Shader(const PathGradient& gradient, const Rect& area) : m_area(area), m_image(area.GetSize())
    {
        // Mixing premultiplied colours keeps the hidden colour of a transparent end out of the
        // shades: transparent white counts as 0, not as white.
        const Colour from{qPremultiply(gradient.centreColour.argb)};
        const Colour to{qPremultiply(gradient.boundaryColour.argb)};
        for (int shade = 0; shade <= kLastShade; ++shade) {
            const auto mix = [&](int a, int b) {
                return (a * (kLastShade - shade) + b * shade + kLastShade / 2) / kLastShade;
            };
            m_shades[shade] = qRgba(mix(from.Red(), to.Red()), mix(from.Green(), to.Green()),
                                    mix(from.Blue(), to.Blue()), mix(from.Alpha(), to.Alpha()));
        }
    }

    void Paint(Vertex a, Vertex b, Vertex c)
    {
        const PointF u = b.position - a.position;
        const PointF v = c.position - a.position;
        const float twiceArea = u.x * v.y - u.y * v.x;
        // A triangle without area has no slope, and the division below would be by zero.
        if (twiceArea == 0 || m_image.IsNull())
            return;
        // The change of blend per pixel in x and y. With u = (4, 0), v = (0, 4) and blends 0, 1, 0
        // it is (4, 0) / 16, so two pixels to the right of a the blend is 0.5. The sign of
        // twiceArea cancels, so corners may come in either order.
        const PointF slope =
            (PointF{v.y, -v.x} * (b.blend - a.blend) + PointF{-u.y, u.x} * (c.blend - a.blend)) / twiceArea;

        ScanPolygon(std::array{a.position, b.position, c.position}, m_area, [&](int y, int left, int right) {
            auto* const row = reinterpret_cast<QRgb*>(m_image.Native().scanLine(y - m_area.y));
            for (int x = left; x < right; ++x) {
                const PointF offset = ToPointF({x, y}) - a.position;
                row[x - m_area.x] = Shade(a.blend + offset.x * slope.x + offset.y * slope.y);
            }
        });
    }

    const Image& Result() const { return m_image; }

private:
    QRgb Shade(float blend) const
    {
        // Rounds to the nearest shade, 0.5 to 128, and the clamping keeps the index within the
        // table.
        return m_shades[blend > 0 ? static_cast<int>(std::min(blend, 1.0f) * kLastShade + 0.5f) : 0];
    }

    Rect m_area;
    Image m_image;
    std::array<QRgb, kLastShade + 1> m_shades;
};

} // namespace

Image RenderPathGradient(const PathGradient& gradient, const Transform& transform, const Rect& area)
{
    const std::vector<PointF> boundary = gradient.boundary.Flattened(kFlatness / transform.MeanScale());
    const PointF centre = gradient.centre.value_or(BoundsOf(boundary).Centre());
    // Shrinks points towards the centre, which stays put: with scales of 0.5 and a centre of (10,
    // 10), (30, 10) goes to (20, 10).
    const Transform toFocus = Transform::Translation(-centre)
                                  .Then(Transform::Scaling(std::clamp(gradient.focusScales.x, 0.0f, 1.0f),
                                                           std::clamp(gradient.focusScales.y, 0.0f, 1.0f)))
                                  .Then(Transform::Translation(centre));

    const auto inner = [&](PointF point) { return Vertex{transform.Map(toFocus.Map(point)), 0}; };
    const auto outer = [&](PointF point) { return Vertex{transform.Map(point), 1}; };

    // Each edge of the boundary makes a slice of the cake: plain up to the focus, then a strip that blends.
    Shader shader(gradient, area);
    for (std::size_t i = 0; i < boundary.size(); ++i) {
        const PointF from = boundary[i];
        // The remainder joins the last point to the first, whether or not the path was closed.
        const PointF to = boundary[(i + 1) % boundary.size()];
        shader.Paint(inner(centre), inner(from), inner(to));
        // Two triangles make up the strip. With focus scales of 0 only this one has an area.
        shader.Paint(inner(from), outer(from), outer(to));
        shader.Paint(inner(from), outer(to), inner(to));
    }
    return shader.Result();
}
