#include "platform/drawing/qt/polyline.h"

#include "platform/drawing/qt/scan_lines.h"

#include <QImage>

#include <array>
#include <cmath>

namespace {

constexpr int kFull = 255;

/// How much of each pixel the line covers, by the distance of its centre from the nearest segment.
class Coverage {
public:
    Coverage(Size size, float width) : m_size(size), m_reach(width / 2 + 0.5f), m_shares(size.width * size.height) {}

    void Add(PointF from, PointF to)
    {
        if (from.y > to.y)
            std::swap(from, to);
        const PointF along = to - from;
        const float perSquare = 1 / std::max(along.x * along.x + along.y * along.y, kTiny);
        const float perRow = 1 / std::max(along.y, kTiny);

        const auto [top, bottom] = Span(from.y, to.y, m_size.height);
        for (int y = top; y < bottom; ++y) {
            const float down = y - from.y;
            const auto xAt = [&](float depth) { return from.x + along.x * std::clamp(depth * perRow, 0.0f, 1.0f); };
            const auto [left, right] = Span(xAt(down - m_reach), xAt(down + m_reach), m_size.width);
            uint8_t* const row = &m_shares[y * m_size.width];
            for (int x = left; x < right; ++x) {
                const float across = x - from.x;
                const float nearest = std::clamp((across * along.x + down * along.y) * perSquare, 0.0f, 1.0f);
                const float dx = across - along.x * nearest, dy = down - along.y * nearest;
                const float share = std::clamp(m_reach - std::sqrt(dx * dx + dy * dy), 0.0f, 1.0f);
                row[x] = std::max<uint8_t>(row[x], share * kFull);
            }
        }
    }

    const std::vector<uint8_t>& Shares() const { return m_shares; }

private:
    static constexpr float kTiny = 1e-6f;

    /// The pixels within reach of a stretch, the second excluded.
    std::pair<int, int> Span(float one, float other, float count) const
    {
        return {std::clamp(std::min(one, other) - m_reach + 1, 0.0f, count),
                std::clamp(std::max(one, other) + m_reach + 1, 0.0f, count)};
    }

    Size m_size;
    float m_reach;
    std::vector<uint8_t> m_shares;
};

} // namespace

Image RenderPolyline(std::span<const PointF> points, float width, Colour colour, const Rect& area)
{
    Image image(area.GetSize());
    if (image.IsNull())
        return image;

    Coverage coverage(area.GetSize(), width);
    const PointF corner = ToPointF(area.TopLeft());
    for (size_t i = 1; i < points.size(); ++i)
        coverage.Add(points[i - 1] - corner, points[i] - corner);

    std::array<QRgb, kFull + 1> shades;
    for (int share = 0; share <= kFull; ++share)
        shades[share] = qPremultiply(colour.WithAlpha(colour.Alpha() * share / kFull).argb);
    std::ranges::transform(coverage.Shares(), reinterpret_cast<QRgb*>(image.Native().bits()),
                           [&](uint8_t share) { return shades[share]; });
    return image;
}

Image RenderPolygon(std::span<const PointF> points, Colour colour, const Rect& area)
{
    Image image(area.GetSize());
    if (image.IsNull())
        return image;

    auto* const pixels = reinterpret_cast<QRgb*>(image.Native().bits());
    ScanPolygon(points, area, [&, shade = qPremultiply(colour.argb)](int y, int left, int right) {
        std::fill_n(pixels + (y - area.y) * area.width + left - area.x, right - left, shade);
    });
    return image;
}
