#pragma once

#include "model/messages/mouse_message.h"
#include "model/panel/left_button.h"
#include "model/synth.h"

/// "Mouse Capture": between Start and Stop, those after it hear of a drag's moves and release as of plain ones,
/// wherever the pointer is.
class CInstMouseCapture : public CInst {
public:
    using CInst::CInst;

private:
    enum { kMouse, kStart, kStop };

    void L2R_Trigger(int id, int in) override
    {
        if (m_trigger.Enter(id) && in != kMouse)
            SetCapturing(in == kStart);
    }

    void SetCapturing(bool capturing)
    {
        m_capturing = capturing;
        GetSynth().Service<LeftButton>().SetCapture(capturing ? this : nullptr);
        if (capturing)
            In(kMouse).SetMouseCapture(NewTriggerId());
        else
            In(kMouse).ReleaseMouseCapture(NewTriggerId());
    }

    void L2R_MouseEvent(int id, CMouseMsg& message, int in) override
    {
        if (m_capturing && message.IsCaptured())
            message.code = message.IsMove() ? MouseCode::Move : MouseCode::LeftUp;
        Out(kMouse).MouseEvent(id, message);
    }

    /// Undo is no reason to take the mouse.
    bool CanRelink(int in) const override { return false; }

    void Unregister() override
    {
        if (m_capturing)
            SetCapturing(false);
    }

    OncePerId m_trigger;
    bool m_capturing = false;
};
