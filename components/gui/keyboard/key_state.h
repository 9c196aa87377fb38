#pragma once

#include "model/inst.h"

/// Is Key Pressed. The key is given by its number, by the name of a modifier, or by what it types with Shift.
class CInstIsKeyPressed final : public CInst {
public:
    using CInst::CInst;

    bool R2L_GetBoolean(int id, int out) override;
    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
};
