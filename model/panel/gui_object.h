#pragma once

#include "model/inst.h"
#include "model/panel/panel_layout.h"

/// A view within a view: a rectangle at some position in the one that feeds its input. Those behind its output paint
/// from its corner, are clipped to it, and are hit only inside it.
class CInstGuiObject : public CInst {
public:
    explicit CInstGuiObject(const Placement& placement);

    // Its place in the outer view

    virtual RectF GetGuiArea() const;
    virtual void MoveViewBy(PointF distance);
    bool IsShownInParent() const { return m_shownInParent; }
    void SetShownInParent(bool shown) { m_shownInParent = shown; }

    // Its place in the module's box; the area's size is that of the view

    const PanelLayout& Layout() const { return m_layout; }
    const RectF& GetArea() const { return m_layout.GetArea(); }
    bool HitTestFrontPanel(PointF at) const { return GetArea().Contains(at); }
    virtual Border GetBorder() const { return Border::Shown; }

    enum class Anchors { Keep, Recompute };
    void SetArea(const RectF& area, Anchors anchors);
    /// The box follows the view's size.
    virtual void SetSize(SizeF size);
    /// The area follows the box at the next ApplyEdgeAnchors.
    void SetBox(Size box) { m_layout.SetBox(box); }
    void ApplyEdgeAnchors();

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;
    void Refresh() override;

    float R2L_GetFloat(int id, int out) override;
    bool KeepsWhenUnlinked() const override { return true; }
    void L2R_Trigger(int id, int in) override;

    void L2R_Draw(int id, const DrawRequest& request, int in) override;
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;
    bool L2R_HitTest(int id, PointF point, int in) override;
    std::optional<int> L2R_GetMouseCursor(int id, PointF point, int in) override;
    void L2R_GetGuiInsts(int id, InstList& found, int in) override;
    void L2R_GetWirelessOuts(int id, InstList& found, int in) override;

    void R2L_Invalidate(int id, int out) override { In(kView).Invalidate(id); }
    void R2L_InvalidateArea(int id, const Region& region, int out) override;
    void R2L_SetMouseCapture(int id, int out) override { In(kView).SetMouseCapture(id); }
    void R2L_ReleaseMouseCapture(int id, int out) override { In(kView).ReleaseMouseCapture(id); }
    std::optional<RectF> R2L_GetViewArea(int id, int out) override { return GetViewArea(); }
    std::optional<RectF> R2L_GetWndArea(int id, const RectF& area, int out) override;

protected:
    void OnBorderChanged();

    /// The input and the output. Behind the output stand two Floats, an x and a y.
    static constexpr int kView = 0;
    enum { kXOut = 1, kYOut };

    RectF GetViewArea() const
    {
        const RectF area = GetGuiArea();
        return {0, 0, area.width, area.height};
    }

    PointF m_position;

private:
    static constexpr int kAreaIn = 1;

    /// Whether a request from the outer view is to be served.
    bool Admit(int id) { return m_shownInParent && m_request.Enter(id); }
    /// While it is loaded or brought back by undo, what it and its listeners read over links isn't there yet.
    bool AwaitsItsLinks() const;
    void ReportChange();

    PanelLayout m_layout;
    OncePerId m_request;
    bool m_shownInParent = true;
    bool m_isBeingLoaded;
};
