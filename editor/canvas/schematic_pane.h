#pragma once

#include "editor/canvas/paper.h"
#include "editor/canvas/pick.h"
#include "editor/canvas/selected_items.h"
#include "editor/canvas/stage_pane.h"
#include "editor/window/scroll_bar.h"

class InPlaceEditor;

/// The schematic of the module that is shown. What lies under the pointer decides what a press does: there is no mode
/// for editing and none for playing.
class SchematicPane final : public StagePane {
public:
    explicit SchematicPane(EditorWnd& editor);
    ~SchematicPane() override;

    SelectedItems& Selected() { return m_selected; }
    /// Where the pointer is, if it is on the paper. Menus and searches ask as they open, since it then moves away.
    std::optional<Point> GetAim() const;
    /// Where something new goes: to the aim, or else to where there is room in sight.
    Point GetDropSpot(std::optional<Point> aim) const;
    /// For a copy. Right after Ctrl+C the pointer is still on the original, which must not be covered.
    Point GetPasteSpot(std::optional<Point> aim) const;
    void Place(Kind kind, Point at);
    /// So that what is new can be seen.
    void ShowAll();
    void EditLabel(CInst& inst);

    Viewport GetViewport() const override;
    void ScrollBy(Point pixels);
    /// Scrolls until at least one of them is seen, and no further.
    void BringIntoSight(const InstList& insts);
    /// About the pointer.
    void ZoomTo(float zoom) override;
    /// While the space bar is down, a drag moves the paper.
    void SetPanning(bool panning) { m_isPanning = panning; }
    bool HasWhitePaper() const { return m_paper.IsWhite(); }
    void ToggleWhitePaper();

    void RedrawAll() { m_paper.Invalidate(); }
    void Redraw(const CInst& inst);
    void Redraw(const Rect& pixels);

    void Paint(Graphics& graphics) override;
    void OnMouse(const MouseEvent& event) override;
    Tip GetTip(Point pixel) override;
    void EndGestures() override;

private:
    Point FindRoom() const;
    Pick PickAt(Point pixel) const;
    std::array<ScrollBar, 2> GetScrollBars() const;
    void ScrollTo(Point origin);
    /// The nearest place from which one of them is seen.
    Point WithOneInSight(Point origin, const auto& insts) const;
    void ScrollAtEdge();
    void DrawSelection(Graphics& graphics) const;
    /// On a paper that shows nothing.
    void DrawAdvice(Graphics& graphics) const;

    /// Null when the press wasn't meant for the paper or a scroll bar.
    std::unique_ptr<Drag> StartScrolling(const MouseEvent& event);
    void OnHover();
    void OnLeftDown(const MouseEvent& event);
    bool OnDoubleClick(const Pick& pick);
    void OnRightButton(const MouseEvent& event);
    void OnWheel(const MouseEvent& event);
    void Select(const Pick& pick, bool toggles);
    void ClosePropertiesBut(const CInst* inUse);
    void ShowContextMenu();

    SelectedItems m_selected{[this] { Invalidate(); }};
    Paper m_paper{[this] { Invalidate(); }};
    bool m_isPanning = false;
    float m_unusedWheel = 0;
    bool m_wantsMenu = false;
    Timer m_edgeScroll{[this] { ScrollAtEdge(); }};
    Timer m_menuDelay{[this] { ShowContextMenu(); }};
    std::unique_ptr<InPlaceEditor> m_labelEditor;
};
