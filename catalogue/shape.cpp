/*
 * Turns lists of shapes in grid units into drawing calls in pixels. Both entry points walk their
 * list in order and visit each variant with a function object, so later shapes cover earlier ones.
 * `ShadowPainter` wraps a `Painter` whose origin is already shifted, recolours a copy of the shape
 * and lets the `Painter` draw it. A new shape needs an overload in `Painter`.
 */
#include "catalogue/shape.h"

#include "catalogue/palette.h"

namespace {

constexpr float kCornerDiameter = 1;
constexpr float kTextDrop = 0.06f;
constexpr Colour kShadowGrey{0xFF808080};

// Some captions are wider than their tabs.
constexpr StringFormat kOneWholeLine{Alignment::Centre, Alignment::Centre,
                                     StringFormat::kNoWrap | StringFormat::kNoClip};

struct Painter {
    Graphics& graphics;
    float zoom;
    PointF origin;

    RectF Placed(const RectF& box) const { return box.Scaled(zoom).Moved(origin); }

    void operator()(const CSymbFillRect& shape) const { graphics.FillRectangle(shape.colour, Placed(shape.box)); }
    void operator()(const CSymbFillEllipse& shape) const { graphics.FillEllipse(shape.colour, Placed(shape.box)); }

    void operator()(const CSymbRoundRect& shape) const
    {
        FillRoundRect(graphics, shape.colour, Placed(shape.box), kCornerDiameter * zoom);
    }

    void operator()(const CSymbEllipse& shape) const
    {
        graphics.DrawEllipse({shape.colour, shape.penWidth * zoom}, Placed(shape.box));
    }

    void operator()(const CSymbArc& shape) const
    {
        graphics.DrawArc({shape.colour, shape.penWidth * zoom}, Placed(shape.box), shape.startAngle, shape.sweepAngle);
    }

    void operator()(const CSymbLine& shape) const
    {
        const Pen pen{.colour = shape.colour, .width = shape.penWidth * zoom, .cap = LineCap::Round};
        // At zoom 10 and origin (100, 50), a start of (2, 1) lands on (120, 60). The extent counts
        // from the start, so it is scaled but gets no origin of its own.
        const PointF start = origin + shape.start * zoom;
        graphics.DrawLine(pen, start, start + shape.extent * zoom);
    }

    void operator()(const CSymbText& shape) const
    {
        const Font font{.size = shape.size * zoom * kPixelsPerPoint};
        graphics.FillPath(shape.background, TabPath(Placed(shape.box), shape.roundEnd));
        // The drop is added before scaling, so it grows with the zoom: at zoom 50 the text sits 3
        // pixels lower in its tab.
        graphics.DrawString(shape.text, font, shape.colour, Placed(shape.box.Moved({0, kTextDrop})), kOneWholeLine);
    }
};

struct ShadowPainter {
    Painter paint;

    template <typename Shape>
    void operator()(Shape shape) const
    {
        // The shape came by value, so the caller's keeps its colour.
        shape.colour = kShadowGrey.WithAlpha(shape.colour.Alpha() / 2);
        paint(shape);
    }

    // Being no template, this overload wins over the one above, and so do the two empty ones
    // below.
    void operator()(const CSymbText& shape) const
    {
        paint.graphics.FillPath(kShadowGrey, TabPath(paint.Placed(shape.box), RoundEnd::Right));
    }

    void operator()(const CSymbLine&) const {}
    void operator()(const CSymbArc&) const {}
};

} // namespace

void DrawElements(Graphics& graphics, std::span<const CSymbElement> shapes, float zoom, PointF origin)
{
    const Painter painter{graphics, zoom, origin};
    for (const CSymbElement& shape : shapes)
        std::visit(painter, shape);
}

void DrawElementShadows(Graphics& graphics, std::span<const CSymbElement> shapes, float zoom, PointF origin)
{
    // At zoom 10 the shadow falls 4 pixels to the right and 4 down.
    const ShadowPainter painter{{graphics, zoom, origin + palette::kShadowOffset * zoom}};
    for (const CSymbElement& shape : shapes)
        std::visit(painter, shape);
}
