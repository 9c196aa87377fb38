#include "components/gui/mouse/drag.h"

#include "model/editing/user_edit.h"
#include "model/messages/mouse_message.h"
#include "model/panel/left_button.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "platform/window/window.h"

namespace {

constexpr int kMouse = 0;

} // namespace

bool Drag::IsUnderWay() const
{
    return m_owner.GetSynth().Service<LeftButton>().Dragging().Contains(m_owner);
}

Drag::Step Drag::Follow(CMouseMsg& message)
{
    // A press that is under way still arrives after it is over, or the module around the component has gone.
    const bool isDown = m_owner.GetSynth().Service<LeftButton>().IsDown();
    const bool begins = message.code == MouseCode::LeftDown && isDown && m_owner.IsLive();
    if (!(IsUnderWay() ? message.IsCaptured() : begins))
        return Step::None;
    message.handled = true;
    switch (message.code) {
    case MouseCode::LeftDown: TakeMouse(message); return Step::Press;
    case MouseCode::CapturedUp: LetGo(); return Step::Release;
    default: return Step::Move;
    }
}

void Drag::TakeMouse(const CMouseMsg& press)
{
    m_press = OnScreen(press);
    m_owner.GetSynth().Service<LeftButton>().Dragging().Add(m_owner);
    m_owner.In(kMouse).SetMouseCapture(m_owner.NewTriggerId());
}

void Drag::LetGo()
{
    m_owner.GetSynth().Service<LeftButton>().Dragging().Remove(m_owner);
    m_owner.In(kMouse).ReleaseMouseCapture(m_owner.NewTriggerId());
    m_free.reset();
    if (std::exchange(m_cursor, Cursor::Show) == Cursor::HideAndHold)
        MovePointer(*m_press);
    m_hidden.reset();
}

void Drag::Cancel()
{
    if (IsUnderWay())
        LetGo();
}

// The pointer on the screen

std::optional<Point> Drag::OnScreen(const CMouseMsg& message) const
{
    if (const Window* dialog = m_owner.GetSynth().Service<OpenDialog>().window) // no other hears the mouse meanwhile
        return dialog->ToScreen(message.pixel);
    const SchematicView* view = m_owner.GetSynth().GetView();
    return view ? std::optional(view->ToScreen(message.pixel)) : std::nullopt;
}

void Drag::SetCursor(int mode)
{
    if (!IsUnderWay() || !m_press) // what the press set off may have ended the drag
        return;
    m_cursor = Cursor{mode};
    if (m_cursor != Cursor::Show)
        m_hidden.emplace();
}

void Drag::FreePointer()
{
    if (m_press)
        m_free = FreePointerFromEdges(*m_press);
}

bool Drag::IsPastScreenEdge(const CMouseMsg& message) const
{
    const std::optional<Point> pointer = OnScreen(message);
    return m_free && pointer && !GetScreenAround(*m_press).Contains(*pointer);
}
