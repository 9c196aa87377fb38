#include "model/panel/left_button.h"

#include "model/inst.h"
#include "model/wiring/journey.h"

bool LeftButton::Press(Receiver receiver, CMouseMsg message)
{
    const Journey::ByHand press(m_synth);
    m_step = press.ShareStep();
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
    const Journey::ByHand move(m_synth);
    message.code = MouseCode::CapturedMove;
    Receiver{m_receiver}(message); // a copy, since the move may end the press and begin another
    return true;
}

bool LeftButton::Release(CMouseMsg message)
{
    if (!std::exchange(m_isDown, false))
        return false;
    const Journey::ByHand release(m_synth);
    m_step.reset();
    const Receiver receiver = std::exchange(m_receiver, {});
    message.code = MouseCode::CapturedUp;
    receiver(message);
    // It doesn't reach components that lost their links during the drag.
    m_dragging.ForEach([&](CInst& inst) { inst.L2R_MouseEvent(inst.NewTriggerId(), message, 0); });

    message.code = MouseCode::LeftUp;
    receiver(message);
    return true;
}
