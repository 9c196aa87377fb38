#pragma once

#include "editor/canvas/stage_pane.h"

class CInstGuiObject;
class CInstModStart;
class CInstWirelessIn;
enum class Edge;

/// The front panel of the module that is shown, as its player will see it: to play on, or to lay out. Its properties
/// panel can be laid out too.
class PanelPane final : public StagePane {
public:
    using StagePane::StagePane;

    /// Gives a module that has no front panel an automatic one, on which the modules within it show. Throws Refusal
    /// where there is no properties panel.
    void ProvidePanel(PanelKind kind);
    /// Null for a module without a panel.
    CInstModStart* GetGui() const;
    /// A sentence for a module that keeps its controls to itself, or nothing.
    std::string DescribeMissingControls() const;
    void MoveSelected(Point by);
    /// The wireless input through which the selected control gets its view, if any.
    CInstWirelessIn* GetSelectedFeed() const;

    /// Of the grid that the module stands on.
    Viewport GetViewport() const override;
    void ZoomTo(float zoom) override { m_zoom = zoom; }
    void Paint(Graphics& graphics) override;
    void OnMouse(const MouseEvent& event) override;

private:
    /// The views directly on the panel, the topmost last.
    std::vector<CInstGuiObject*> GetControls() const;
    CInstGuiObject* GetSelected() const;
    /// On the viewport's grid.
    RectF GetPanelArea() const;
    /// The module's box around the panel, while that is laid out. The root has none.
    std::optional<RectF> GetBox() const;
    RectF AreaOf(const CInstGuiObject& control) const;
    void DrawPanel(Graphics& graphics) const;
    void DrawLayout(Graphics& graphics) const;
    void Play(const MouseEvent& event);
    void LayOut(const MouseEvent& event);
    std::unique_ptr<Drag> DragControl(const CInstGuiObject& control, PointF at);
    /// Sizes the panel and the box together.
    std::unique_ptr<Drag> DragCorner(PointF at);
    /// Moves one edge of the panel within the box, or without one all of it.
    std::unique_ptr<Drag> DragArea(std::optional<Edge> edge, PointF at);

    WeakRef<CInst> m_selected;
    float m_zoom = GetAppSettings().defaultZoom; ///< that is wanted; no panel is larger than the stage
};
