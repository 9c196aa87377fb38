/// Triggers that take their time.
#pragma once

#include "model/inst.h"

/// Sends each trigger on as one of its own, which may sleep on its way while the window, the notes and other triggers
/// go on. It is a fiber and takes turns with them, so components never run on two threads.
class CInstTriggerThread : public CInst {
    using CInst::CInst;

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; }
};

/// Holds a trigger up. Unless that comes from a Trigger Thread, everything else waits too.
class CInstSleep : public CInst {
    using CInst::CInst;
    enum { kTrigger, kTime };

    void L2R_Trigger(int id, int in) override;
    bool CanRelink(int in) const override { return false; }
};
