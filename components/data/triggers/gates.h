/// Components that decide when something gets through.
#pragma once

#include "model/inst.h"
#include "platform/files/archive.h"

/// "Trigger Switch": passes triggers while its Boolean is true.
class CInstBSwitchTrig : public CInst {
public:
    using CInst::CInst;

private:
    enum { kTrigger, kOpen };

    void L2R_Trigger(int id, int in) override
    {
        if (in == kTrigger && m_trigger.Enter(id) && In(kOpen).GetBoolean(NewTriggerId()))
            Out(0).SendTrigger(id);
    }

    OncePerId m_trigger;
};

/// "Float Sample and Hold": keeps its input's value as it was at the last trigger.
class CInstTSwitchFloat : public CInst {
public:
    using CInst::CInst;

private:
    enum { kValue, kSample };
    static constexpr int kVersionWithValue = 40;

    void L2R_Trigger(int id, int in) override
    {
        if (in != kSample)
            return;
        m_held = In(kValue).GetFloat(id);
        Out(0).SendTrigger(id);
    }

    float R2L_GetFloat(int id, int out) override { return m_held; }
    void SaveExtra(ArchiveWriter& archive) override { archive.WriteFloat(m_held); }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        if (version >= kVersionWithValue)
            m_held = archive.ReadFloat();
    }

    float m_held = 0;
};
