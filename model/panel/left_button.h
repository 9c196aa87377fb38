#pragma once

#include "model/messages/mouse_message.h"
#include "model/roster.h"
#include "model/synth_service.h"
#include "platform/weak_ref.h"

#include <functional>

class CInst;
class CSynth;

/// The left button on one schematic's panels and bodies. The windows tell of it here, and no other class remembers
/// whether it is down: what a press opens, such as a menu, takes the release away before the press has reached all
/// components. What it does from the press to the release is one step for undo.
class LeftButton : public SynthService {
public:
    explicit LeftButton(CSynth& synth) : m_synth(synth) {}

    bool IsDown() const { return m_isDown; }

    // From the windows. Each gives the message its code.

    /// Where all messages go until the release, wherever the pointer is.
    using Receiver = std::function<void(CMouseMsg& message)>;
    /// Answers whether a component acted on it.
    bool Press(Receiver receiver, CMouseMsg message);
    bool Press(CInst& body, CMouseMsg message);
    /// Both answer false, and do nothing, when no press is under way.
    bool Move(CMouseMsg message);
    bool Release(CMouseMsg message);

    // From the components

    /// Those in the middle of a drag. Each has its Mouse input first.
    Roster<CInst>& Dragging() { return m_dragging; }
    /// A Mouse Capture takes the mouse until any of them is told to stop.
    void SetCapture(CInst* capture) { m_capture = capture; }
    bool IsTaken() const { return m_capture || !m_dragging.IsEmpty(); }

private:
    CSynth& m_synth;
    bool m_isDown = false;
    std::shared_ptr<void> m_step; ///< while it is down
    Receiver m_receiver;
    Roster<CInst> m_dragging;
    WeakRef<CInst> m_capture;
};
