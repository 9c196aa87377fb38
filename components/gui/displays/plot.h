#pragma once

#include "platform/drawing/labels.h"

/// How a display spreads its values.
struct PlotStyle {
    bool logX = false;   ///< ten octaves across the width
    bool centred = true; ///< values run from -1 to 1, else from 0 to 1
    float topMargin = 0; ///< grid squares
    float bottomMargin = 0;
};

/// One painting of a display: a black panel with a curve on it.
class Plot {
public:
    /// `size` is in grid squares, and includes one on either side for the pins.
    Plot(Graphics& graphics, float zoom, PointF topLeft, SizeF size, const PlotStyle& style);

    void DrawPanel() const;
    void DrawCurve(std::span<const float> values) const;

    /// `position` runs from 0 at the left or top of the plot to 1 at the other side.
    void DrawXGridLine(float position, std::string_view label, Emphasis emphasis = Emphasis::Plain) const;
    void DrawYGridLine(float position, std::string_view label, Emphasis emphasis = Emphasis::Plain) const;

private:
    Graphics& m_graphics;
    float m_zoom;
    PlotStyle m_style;
    RectF m_panel;
    RectF m_area; ///< where the curve lies
};

/// For the superseded displays, which draw on their symbols. The area is in grid squares.
void DrawOldCurve(Graphics& graphics, float zoom, const RectF& area, std::span<const float> values);
