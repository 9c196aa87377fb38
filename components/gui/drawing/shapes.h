/// Lines, boxes, ellipses, arcs and text.
#pragma once

#include "components/gui/drawing/primitive.h"
#include "platform/drawing/shapes.h"

class OutlinedShape : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

private:
    static constexpr int kPen = 2;

    void Paint(int id, const DrawRequest& request, const RectF& box) final
    {
        if (const std::optional<Pen> pen = In(kPen).GetPen(id, request.zoom))
            Outline(id, request, *pen, box);
    }

    virtual void Outline(int id, const DrawRequest& request, const Pen& pen, const RectF& box) = 0;
};

class FilledShape : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

private:
    static constexpr int kColour = 2;

    void Paint(int id, const DrawRequest& request, const RectF& box) final
    {
        if (!request.graphics.IsVisible(box))
            return;
        if (const std::optional<Colour> colour = In(kColour).GetColor(id))
            Fill(id, request, *colour, box);
    }

    virtual void Fill(int id, const DrawRequest& request, Colour colour, const RectF& box) = 0;
};

/// The corner of a round rectangle, in pixels: one grid square unless its input says otherwise.
inline float CornerOf(const CInst& shape, int id, float zoom)
{
    constexpr int kCorner = 3;
    return zoom * (shape.In(kCorner).IsLinked() ? shape.In(kCorner).GetFloat(id) : 1);
}

class CInstDrawLine : public OutlinedShape {
public:
    using OutlinedShape::OutlinedShape;

private:
    void Outline(int id, const DrawRequest& request, const Pen& pen, const RectF& box) override
    {
        request.graphics.DrawLine(pen, box.TopLeft(), box.BottomRight());
    }
};

class CInstDrawRect : public OutlinedShape {
public:
    using OutlinedShape::OutlinedShape;

private:
    void Outline(int id, const DrawRequest& request, const Pen& pen, const RectF& box) override
    {
        request.graphics.DrawRectangle(pen, box);
    }
};

class CInstDrawRRect : public OutlinedShape {
public:
    using OutlinedShape::OutlinedShape;

private:
    void Outline(int id, const DrawRequest& request, const Pen& pen, const RectF& box) override
    {
        DrawRoundRect(request.graphics, pen, box, CornerOf(*this, id, request.zoom));
    }
};

class CInstDrawEllipse : public OutlinedShape {
public:
    using OutlinedShape::OutlinedShape;

private:
    void Outline(int id, const DrawRequest& request, const Pen& pen, const RectF& box) override
    {
        request.graphics.DrawEllipse(pen, box);
    }
};

class CInstDrawArc : public OutlinedShape {
public:
    using OutlinedShape::OutlinedShape;

private:
    enum { kStartAngle = 3, kSweepAngle };

    void Outline(int id, const DrawRequest& request, const Pen& pen, const RectF& box) override
    {
        const float start = In(kStartAngle).GetFloat(id);
        const float sweep = In(kSweepAngle).GetFloat(id);
        request.graphics.DrawArc(pen, box, start, sweep);
    }
};

class CInstDrawFRect : public FilledShape {
public:
    using FilledShape::FilledShape;

private:
    void Fill(int id, const DrawRequest& request, Colour colour, const RectF& box) override
    {
        request.graphics.FillRectangle(colour, box);
    }
};

class CInstDrawFRRect : public FilledShape {
public:
    using FilledShape::FilledShape;

private:
    void Fill(int id, const DrawRequest& request, Colour colour, const RectF& box) override
    {
        FillRoundRect(request.graphics, colour, box, CornerOf(*this, id, request.zoom));
    }
};

class CInstDrawFEllipse : public FilledShape {
public:
    using FilledShape::FilledShape;

private:
    void Fill(int id, const DrawRequest& request, Colour colour, const RectF& box) override
    {
        request.graphics.FillEllipse(colour, box);
    }
};

class CInstDrawText : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

private:
    enum { kColour = 2, kText, kFont, kFormat };

    void Paint(int id, const DrawRequest& request, const RectF& box) override
    {
        const StringFormat format = In(kFormat).GetStringFormat(id).value_or(kCentredText);
        if (!request.graphics.IsTextVisible(box, format))
            return;
        if (const std::optional<Colour> colour = In(kColour).GetColor(id)) {
            const std::string text = In(kText).GetString(id, request.reference);
            const Font font = In(kFont).GetFont(id, request.zoom).value_or(Font{"Arial Black", request.zoom});
            request.graphics.DrawString(text, font, *colour, box, format);
        }
    }
};
