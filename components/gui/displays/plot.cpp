#include "components/gui/displays/plot.h"

#include "components/gui/displays/graph_frame.h"
#include "platform/drawing/shapes.h"

#include <cmath>

namespace {

constexpr Pen kGridPen{Colour{0x80808080}, 1};
constexpr Pen kHighlightedGridPen{Colour{0x80FF8080}, 1};
constexpr Colour kCurveColour{0xDC6060FF};
constexpr Colour kDotColour{0xDCFFFF60};

// In grid squares.
constexpr float kPinRoom = 2;
constexpr float kLeftInset = 5;
constexpr float kRightInset = 2;
constexpr float kVerticalInset = 1;
constexpr float kLevelLineInset = 2;
constexpr float kLevelLabelInset = 3;
constexpr float kCurveWidth = 0.1f;
constexpr float kDotSize = 0.16f;

const Pen& GridPen(Emphasis emphasis)
{
    return emphasis == Emphasis::Highlighted ? kHighlightedGridPen : kGridPen;
}

} // namespace

Plot::Plot(Graphics& graphics, float zoom, PointF topLeft, SizeF size, const PlotStyle& style)
    : m_graphics(graphics), m_zoom(zoom), m_style(style)
{
    const RectF panel{0, 0, size.width - kPinRoom, size.height};
    const RectF area = RectF::FromEdges(kLeftInset, kVerticalInset + style.topMargin, panel.width - kRightInset,
                                        panel.height - kVerticalInset - style.bottomMargin);
    m_panel = panel.Scaled(zoom).Moved(topLeft);
    m_area = area.Scaled(zoom).Moved(topLeft);
}

void Plot::DrawPanel() const
{
    FillRoundRect(m_graphics, kBlack, m_panel, m_zoom);
    if (m_style.centred)
        m_graphics.DrawLine(kGridPen, {m_area.x, m_area.Centre().y}, {m_area.Right(), m_area.Centre().y});
    DrawXGridLine(0, {});
    DrawXGridLine(1, {});
}

void Plot::DrawCurve(std::span<const float> values) const
{
    const RectF columns{m_area.x, m_panel.y, m_area.width, m_panel.height};
    if (!m_graphics.IsVisible(columns))
        return;
    const Graphics::SavedState saved(m_graphics);
    m_graphics.Clip(columns);

    const GraphFrame frame{m_area, m_style.centred, m_style.logX};
    std::vector<PointF> points = frame.VisiblePoints(values);
    for (PointF& point : points) // a NaN must not take the rest of the curve with it
        point.y = std::isnan(point.y) ? frame.YOf(0) : point.y;
    m_graphics.DrawPath({.colour = kCurveColour, .width = kCurveWidth * m_zoom, .join = LineJoin::Round},
                        Path().AddLines(points));
    for (const PointF point : points)
        m_graphics.FillEllipse(kDotColour, RectF{point.x, point.y}.Inflated(kDotSize * m_zoom / 2));
}

void Plot::DrawXGridLine(float position, std::string_view label, Emphasis emphasis) const
{
    const PointF foot{m_area.x + position * m_area.width, m_area.Bottom()};
    m_graphics.DrawLine(GridPen(emphasis), {foot.x, m_area.y}, foot);
    if (!label.empty())
        DrawAxisLabel(m_graphics, label, foot, m_zoom, emphasis);
}

void Plot::DrawYGridLine(float position, std::string_view label, Emphasis emphasis) const
{
    const float y = m_area.y + position * m_area.height;
    m_graphics.DrawLine(GridPen(emphasis), {m_panel.x + kLevelLineInset * m_zoom, y}, {m_area.Right(), y});
    DrawAxisLabel(m_graphics, label, {m_panel.x + kLevelLabelInset * m_zoom, y - m_zoom / 2}, m_zoom, emphasis);
}

void DrawOldCurve(Graphics& graphics, float zoom, const RectF& area, std::span<const float> values)
{
    const Graphics::SavedState saved(graphics);
    graphics.Clip(area.Inflated(1).Scaled(zoom)); // only the body is ever repainted
    graphics.DrawPath({.colour = {0x80FFFF00}, .width = 2, .join = LineJoin::Round},
                      Path().AddLines(GraphFrame{area.Scaled(zoom)}.VisiblePoints(values)));
}
