#pragma once

#include "platform/drawing/graphics.h"

#include <QPainter>

class TextLayout;

/// The painter behind a `Graphics`. The state is kept here and reaches the painter only when something is really
/// painted: in a partial redraw most shapes are culled, and their transforms and clips then cost Qt nothing.
class Canvas {
public:
    struct State {
        Transform transform;
        QRegion clip; ///< In pixels of the image, and within the limit.
        Smoothing smoothing = Smoothing::AntiAlias;
    };

    Canvas(Image& image, const Rect& limit);

    float GetDensity() const { return m_density; }
    State& Current() { return m_state; }
    void Save() { m_saved.push_back(m_state); }
    void Restore();

    void Clip(const RectF& box, ClipMode mode);
    void Clip(const Path& shape, ClipMode mode);
    /// In the image's coordinates.
    RectF ClipBounds() const;
    bool IsVisible(const RectF& box) const;

    void Clear(Colour colour);
    void Stroke(Pen pen, const Path& path);
    /// The same as by a path, but quicker.
    void StrokeLine(Pen pen, PointF from, PointF to);
    void Fill(const Brush& brush, const Path& path);
    void DrawText(const TextLayout& layout, float em, Colour colour);
    void DrawImage(const Image& image, const RectF& target, const RectF& source, float opacity);

private:
    /// The pixels that drawing inside `box` can change, by and large.
    Rect Reach(const RectF& box) const;

    /// The quick ways for shapes of many points. False for those that they can't draw.
    bool StrokeAsGraph(const Pen& pen, const Path& path);
    bool FillAsGraph(const Brush& brush, const Path& path);
    void FillWhatIsInSight(const QPainterPath& outline, Colour colour);
    QBrush MakeBrush(const Brush& brush, const RectF& bounds) const;

    /// From the coordinates of the calls to the numbers of the pixels. A line runs through the middle of a unit, and so
    /// of its pixels; an area without smoothing begins with the first of them.
    Transform PixelsOfLines() const { return m_state.transform.Then(m_byCentres); }
    Transform PixelsOfAreas() const;
    Transform ToPainter(const Transform& toPixels) const;
    /// A shape that begins at the image's left or top edge would cover half of the first pixels: it begins before them.
    QPainterPath UpToTheEdges(QPainterPath outline) const;
    QPainter& PainterForLines() { return PainterFor(ToPainter(PixelsOfLines()), m_state.smoothing); }
    QPainter& PainterForAreas() { return PainterFor(ToPainter(PixelsOfAreas()), m_state.smoothing); }
    QPainter& PainterFor(const Transform& transform, Smoothing smoothing);

    const float m_density;
    /// From the image's coordinates to the numbers of its pixels. Both change nothing where the density is 1.
    Transform m_byEdges, m_byCentres;

    QPainter m_painter;
    Rect m_limit;
    State m_state;
    std::vector<State> m_saved;
    State m_applied{{}, {}, Smoothing::None}; ///< What the painter is set to.
};
