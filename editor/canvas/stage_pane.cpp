#include "editor/canvas/stage_pane.h"

#include "editor/window/editor_wnd.h"
#include "model/editing/user_edit.h"
#include "model/panel/left_button.h"
#include "model/wiring/journey.h"

namespace {

/// A hand that clicks isn't quite still.
constexpr float kSlack = 4;
constexpr float kZooms[] = {2, 3, 4, 5, 6, 7, 8, 10, 12, 14, 16, 20, 24, 32};

} // namespace

void StagePane::ZoomBy(int steps)
{
    const float zoom = GetViewport().zoom;
    const int next =
        (steps > 0 ? std::ranges::upper_bound(kZooms, zoom) - 1 : std::ranges::lower_bound(kZooms, zoom)) - kZooms;
    ZoomTo(kZooms[std::clamp<int>(next + steps, 0, std::size(kZooms) - 1)]);
}

// Drags

void StagePane::StartDrag(std::unique_ptr<Drag> drag, Point pixel)
{
    m_drag = std::move(drag);
    m_pressedAt = pixel;
    m_hasMoved = m_drag->Scrolls();
    UpdateDrag();
}

void StagePane::EndGestures()
{
    if (std::exchange(m_drag, nullptr))
        Invalidate();
    ReleaseBody();
}

bool StagePane::FollowGesture(const MouseEvent& event)
{
    m_pointer = event.point;
    LeftButton& button = m_editor.Synth().Service<LeftButton>();
    if (!m_drag && !button.IsDown())
        return false;

    if (event.action == MouseAction::Move && !button.Move(MessageHere())) {
        m_hasMoved |= Length(ToPointF(m_pointer - m_pressedAt)) >= kSlack;
        UpdateDrag();
    } else if (event.IsRelease() && m_drag && m_drag->Scrolls()) { // with any button
        m_drag.reset();
    } else if (event.action == MouseAction::LeftUp) {
        ReleaseBody();
        if (const std::unique_ptr<Drag> drag = std::move(m_drag))
            m_hasMoved ? m_editor.Act([&] { drag->Finish(); }) : drag->Click();
    }
    return event.action != MouseAction::Wheel;
}

void StagePane::UpdateDrag()
{
    if (!HasDragMoved())
        return;
    const Viewport viewport = GetViewport();
    m_drag->Move(viewport.ToGrid(m_pointer), viewport);
    const auto [hint, warning] = m_drag->GetAdvice();
    m_editor.Hint(hint);
    m_editor.Warn(warning);
    Invalidate();
}

void StagePane::DrawDrag(Graphics& graphics) const
{
    if (HasDragMoved())
        m_drag->Draw(graphics, GetViewport());
}

// Controls

void StagePane::PressBody(CInst& inst, const MouseEvent& event)
{
    if (event.action != MouseAction::LeftDoubleClick || !ClickBody(inst, MouseCode::LeftDoubleClick))
        m_editor.Synth().Service<LeftButton>().Press(inst, MessageHere());
}

void StagePane::ReleaseBody()
{
    if (m_editor.Synth().Service<LeftButton>().Release(MessageHere()))
        m_editor.OnActed();
}

void StagePane::HoverBody(CInst* inst)
{
    if (CInst* left = std::exchange(m_hovered, inst).Get(); left && left != inst && left->IsLive())
        SendToBody(*left, MouseCode::Move);
    if (inst)
        SendToBody(*inst, MouseCode::Move);
}

bool StagePane::SendToBody(CInst& inst, MouseCode code) const
{
    CMouseMsg message = MessageHere();
    message.code = code;
    inst.OnSchematicClick(message);
    return message.handled;
}

bool StagePane::ClickBody(CInst& inst, MouseCode code) const
{
    const Journey::ByHand click(m_editor.Synth());
    return SendToBody(inst, code);
}

CMouseMsg StagePane::MessageHere() const
{
    const Viewport viewport = GetViewport();
    const PointF point = viewport.ToGrid(m_pointer);
    return {.point = point, .panelPoint = point, .pixel = m_pointer, .pixelScale = viewport.zoom};
}

std::optional<MouseCode> StagePane::RightButtonCode(MouseAction action)
{
    switch (action) {
    case MouseAction::RightDown: return MouseCode::RightDown;
    case MouseAction::RightUp: return MouseCode::RightUp;
    case MouseAction::RightDoubleClick: return MouseCode::RightDoubleClick;
    default: return std::nullopt;
    }
}

Cursor StagePane::CursorOverControl(CInst& inst) const
{
    const PointF at = GetViewport().ToGrid(m_pointer) - ToPointF(inst.GetPos());
    return inst.HitTestEdit(at) == BodyCursor::kText ? Cursor::Text : Cursor::Hand;
}
