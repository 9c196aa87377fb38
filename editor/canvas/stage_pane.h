#pragma once

#include "editor/canvas/drag.h"
#include "editor/editing/schematic_modifier.h"
#include "editor/window/pane.h"
#include "model/messages/mouse_message.h"
#include "platform/weak_ref.h"

/// The middle of the window, where a module is shown. What its two faces share: one drag at a time, and the way in
/// which the mouse reaches the controls in components' bodies.
class StagePane : public Pane {
public:
    using Pane::Pane;

    virtual Viewport GetViewport() const = 0;
    void ZoomBy(int steps);
    virtual void ZoomTo(float zoom) = 0;

    /// The button is down at this pixel.
    void StartDrag(std::unique_ptr<Drag> drag, Point pixel);
    bool IsDragging() const { return m_drag != nullptr; }
    /// Cancels the drag, and lets go of the control that is being worked.
    virtual void EndGestures();

protected:
    /// Answers whether the event belonged to a drag, or to a control that has hold of the mouse.
    bool FollowGesture(const MouseEvent& event);
    void UpdateDrag();
    bool HasDragMoved() const { return m_drag && m_hasMoved; }
    /// A drag near the edge moves the paper along, unless that is what it does itself.
    bool WantsEdgeScroll() const { return HasDragMoved() && !m_drag->Scrolls(); }
    void DrawDrag(Graphics& graphics) const;

    /// Also a double click, which to most controls is just another press.
    void PressBody(CInst& inst, const MouseEvent& event);
    /// Null for none. The one that the pointer has left hears of it once more.
    void HoverBody(CInst* inst);
    /// Both answer whether a component acted on it. What comes of a click can be undone.
    bool SendToBody(CInst& inst, MouseCode code) const;
    bool ClickBody(CInst& inst, MouseCode code) const;
    /// None for what the right button doesn't do.
    static std::optional<MouseCode> RightButtonCode(MouseAction action);
    Cursor CursorOverControl(CInst& inst) const;

    Point m_pointer;

private:
    void ReleaseBody();
    CMouseMsg MessageHere() const;

    std::unique_ptr<Drag> m_drag;
    Point m_pressedAt;
    bool m_hasMoved = false;
    WeakRef<CInst> m_hovered;
};
