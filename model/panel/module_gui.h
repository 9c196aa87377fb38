#pragma once

#include "model/panel/gui_object.h"
#include "model/panel/module_panels.h"
#include "platform/drawing/image.h"

class CInstWirelessOut;

/// "Module GUI": the root of a module's panel. The panel shows in the module's box, and wherever the View input leads.
class CInstModStart : public CInstGuiObject {
public:
    using CInstGuiObject::CInstGuiObject;

    virtual PanelKind GetPanelKind() const { return PanelKind::Front; }
    /// For when the "mouse" input has no link.
    void SetMouseMovesByDefault(bool pass) { m_mouseMovesByDefault = pass; }

    // The panel in the module's box. Points count from the panel's corner.

    /// Paints as much as the clip leaves, with the panel's corner at the pixel `-request.origin`.
    void DrawPanel(DrawRequest request);
    /// The same by way of a picture, which can stand in for the panel while the editor drags things about.
    void DrawPanelPicture(const DrawRequest& request);
    /// Whether a control lies there.
    bool HitTest(PointF point) const;
    std::optional<int> GetMouseCursor(PointF point) const { return Out(kView).GetMouseCursor(NewTriggerId(), point); }
    /// The message's points are on the grid that the module stands on.
    void OnPanelMouse(CMouseMsg& message);

    // What is on the panel

    bool IsViewUnlinked() const { return !Out(kView).IsLinked(); }
    /// The views directly within this one.
    InstList GetGuiInsts() const;
    /// The one wireless output that the view leads to; null when there are none or several.
    CInstWirelessOut* GetWirelessOut() const;
    /// The module's "To Child MGUIs", if links lead there.
    CInst* GetLinkedViewChildren() const;

    RectF GetGuiArea() const override { return {m_position.x, m_position.y, GetArea().width, GetArea().height}; }
    void MoveViewBy(PointF distance) override { m_position = m_position + distance; }
    Border GetBorder() const override;
    void SetSize(SizeF size) override;

    void OnEnterModule() override;
    void OnLeaveModule() override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    float R2L_GetFloat(int id, int out) override;
    /// The record has no area where all edges are anchored: that follows from the border.
    bool RecordHolds(int in) const override { return in != kHideBorder; }
    void L2R_Trigger(int id, int in) override;
    void OnInputLinksChanged(int in) override;
    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override;
    void R2L_Invalidate(int id, int out) override;
    void R2L_InvalidateArea(int id, const Region& region, int out) override;
    std::optional<RectF> R2L_GetWndArea(int id, const RectF& area, int out) override;

private:
    enum { kX = 1, kY, kHideBorder };

    /// Whether the module's box shows this panel.
    bool IsCurrent() const;
    /// Plain moves are many, and only panels that ask for them get them.
    bool Passes(const CMouseMsg& message) const;
    void RenderPanelPicture(const DrawRequest& request);

    Image m_picture;
    bool m_mouseMovesByDefault = false;
};

/// "Module Properties GUI".
class CInstModStartProps : public CInstModStart {
public:
    explicit CInstModStartProps(const Placement& placement) : CInstModStart(placement)
    {
        SetBox({20, 8});
        ApplyEdgeAnchors();
    }

    PanelKind GetPanelKind() const override { return PanelKind::Properties; }
    Border GetBorder() const override { return Border::Shown; }
};
