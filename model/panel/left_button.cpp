#include "model/panel/left_button.h"

#include "model/inst.h"
#include "model/schematic_view.h"
#include "model/synth.h"
#include "model/wiring/change_watch.h"
#include "model/wiring/journey.h"

void LeftButton::StartWork()
{
    EndWork();
    WorkUntilNextEvent();
}

void LeftButton::WorkUntilNextEvent()
{
    SchematicView* view = m_synth.GetView();
    if (view && (m_work = view->StartHandWork()))
        m_workEnd.StartOnce({});
}

void LeftButton::EndWork()
{
    if (!m_isDown && !Journey::current.IsUnderWay()) // else a press has closed its own dialog, and goes on
        m_work.reset();
}

bool LeftButton::IsAtWork() const
{
    return m_work && !changeWatch;
}

bool LeftButton::Press(Receiver receiver, CMouseMsg message)
{
    StartWork();
    m_isDown = true;
    m_receiver = receiver;
    message.code = MouseCode::LeftDown;
    receiver(message);
    return message.handled;
}

bool LeftButton::Press(CInst& body, CMouseMsg message)
{
    const auto send = [body = WeakRef(&body)](CMouseMsg& message) {
        if (body)
            body->OnSchematicClick(message);
    };
    return Press(send, message);
}

bool LeftButton::Move(CMouseMsg message)
{
    if (!m_isDown)
        return false;
    message.code = MouseCode::CapturedMove;
    Receiver{m_receiver}(message); // a copy, since the move may end the press and begin another
    return true;
}

bool LeftButton::Release(CMouseMsg message)
{
    const bool wasDown = std::exchange(m_isDown, false);
    if (wasDown)
        SendRelease(message);
    EndWork();
    return wasDown;
}

void LeftButton::SendRelease(CMouseMsg& message)
{
    WorkUntilNextEvent(); // and no longer, if a dialog opens now
    const Receiver receiver = std::exchange(m_receiver, {});
    message.code = MouseCode::CapturedUp;
    receiver(message);
    // It doesn't reach components that lost their links during the drag.
    m_dragging.ForEach([&](CInst& inst) { inst.L2R_MouseEvent(inst.NewTriggerId(), message, 0); });

    message.code = MouseCode::LeftUp;
    receiver(message);
}
