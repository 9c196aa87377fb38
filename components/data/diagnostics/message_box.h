#pragma once

#include "model/inst.h"

/// Asks the user, and sends its trigger on when the answer is there. Where there is no window, it doesn't ask.
class CInstMsgBox : public CInst {
    using CInst::CInst;
    enum { kOpen, kMessage, kTitle, kIcon, kType };

    void L2R_Trigger(int id, int in) override;
    bool R2L_GetBoolean(int id, int out) override { return m_agreed; }
    bool CanRelink(int in) const override { return false; }

    bool m_agreed = true;
    bool m_isOpen = false;
};
