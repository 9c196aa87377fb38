/// Rectangles and ellipses filled with a blend of two colours.
#pragma once

#include "components/gui/drawing/primitive.h"
#include "platform/drawing/graphics.h"
#include "platform/text/text.h"

class GradientFill : public DrawingPrimitive {
public:
    using DrawingPrimitive::DrawingPrimitive;

protected:
    enum { kShape = 2, kFirstColour, kSecondColour };

    /// The blend reaches this many pixels beyond the shape, so that the smoothed edge has a colour too.
    static constexpr float kOverlap = 1;

    bool ShapeMentions(int id, std::string_view word) const
    {
        return ToLower(In(kShape).GetString(id)).find(word) != std::string::npos;
    }

private:
    void Paint(int id, const DrawRequest& request, const RectF& box) final
    {
        if (!request.graphics.IsVisible(box))
            return;
        const std::optional<Colour> first = In(kFirstColour).GetColor(id);
        const std::optional<Colour> second = In(kSecondColour).GetColor(id);
        if (first && second)
            Fill(id, request, *first, *second, box);
    }

    virtual void Fill(int id, const DrawRequest& request, Colour first, Colour second, const RectF& box) = 0;
};

class CInstFillLinearGradRect : public GradientFill {
public:
    using GradientFill::GradientFill;

private:
    enum { kAngle = 5 };

    void Fill(int id, const DrawRequest& request, Colour from, Colour to, const RectF& box) override
    {
        const auto shape = ShapeMentions(id, "ell") ? Path::Ellipse : Path::Rectangle;
        request.graphics.FillPath(LinearGradient{box.Inflated(kOverlap), from, to, In(kAngle).GetFloat(id)},
                                  shape(box));
    }
};

class CInstFillRadialGradRect : public GradientFill {
public:
    using GradientFill::GradientFill;

private:
    enum { kCentreX = 5, kCentreY, kFocusX, kFocusY };

    void Fill(int id, const DrawRequest& request, Colour centre, Colour boundary, const RectF& box) override
    {
        const auto shape = ShapeMentions(id, "rect") ? Path::Rectangle : Path::Ellipse;
        PathGradient gradient{shape(box.Inflated(kOverlap)), centre, boundary};
        if (In(kCentreX).IsLinked() || In(kCentreY).IsLinked())
            gradient.centre = request.ToPixels(PointF{In(kCentreX).GetFloat(id), In(kCentreY).GetFloat(id)});
        gradient.focusScales = {In(kFocusX).GetFloat(id), In(kFocusY).GetFloat(id)};
        request.graphics.FillPath(std::move(gradient), shape(box));
    }
};
