/// Translate, Rotate and Scale.
#pragma once

#include "components/gui/view_chain.h"

/// Gives those after it coordinates of their own. One map serves painting, the mouse and redraws alike, so a control
/// is always found where it is seen. A map that has no inverse paints as if it weren't there, and nothing is hit.
class ViewTransform : public CInstDrawBase {
public:
    using CInstDrawBase::CInstDrawBase;

    void L2R_Draw(int id, const DrawRequest& request, int in) override;
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;
    bool L2R_HitTest(int id, PointF point, int in) override;
    std::optional<int> L2R_GetMouseCursor(int id, PointF point, int in) override;
    void R2L_InvalidateArea(int id, const Region& region, int out) override;
    std::optional<RectF> R2L_GetWndArea(int id, const RectF& area, int out) override;

protected:
    /// From the grid of those after it to the grid of those before.
    virtual Transform Outwards() const = 0;

    float Parameter(int in) const { return In(in).GetFloat(NewTriggerId()); }

private:
    std::optional<PointF> Inwards(PointF point) const;
};

class CInstDrawTranslate : public ViewTransform {
public:
    using ViewTransform::ViewTransform;

private:
    enum { kX = 1, kY };

    Transform Outwards() const override { return Transform::Translation({Parameter(kX), Parameter(kY)}); }
};

class CInstDrawRotate : public ViewTransform {
public:
    using ViewTransform::ViewTransform;

private:
    enum { kPivotX = 1, kPivotY, kAngle };

    Transform Outwards() const override
    {
        const PointF pivot{Parameter(kPivotX), Parameter(kPivotY)};
        return Transform::Rotation(Parameter(kAngle), pivot);
    }
};

class CInstDrawScale : public ViewTransform {
public:
    using ViewTransform::ViewTransform;

private:
    enum { kX = 1, kY };

    Transform Outwards() const override
    {
        const auto [x, y] = PointF{Parameter(kX), Parameter(kY)};
        return Transform::Scaling(x, y);
    }
};
