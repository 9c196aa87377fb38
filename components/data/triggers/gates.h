/// Components that decide when a trigger gets through.
#pragma once

#include "model/inst.h"
#include "platform/files/archive.h"

/// "Trigger Switch": passes triggers while its Boolean is true.
class CInstBSwitchTrig : public CInst {
    using CInst::CInst;
    enum { kTrigger, kOpen };

    void L2R_Trigger(int id, int in) override
    {
        if (in == kTrigger && m_trigger.Enter(id) && In(kOpen).GetBoolean(NewTriggerId()))
            Out(0).SendTrigger(id);
    }
    bool CanRelink(int in) const override { return false; }

    OncePerId m_trigger;
};

/// "Trigger Div": passes every nth trigger.
class CInstTriggerDiv : public CInst {
public:
    using CInst::CInst;

private:
    enum { kTrigger, kDivisor };

    void L2R_Trigger(int id, int in) override
    {
        if (in == kDivisor)
            return Refresh();
        if (++m_count < m_divisor)
            return;
        m_count = 0;
        Out(0).SendTrigger(id);
    }

    void Refresh() override
    {
        m_divisor = In(kDivisor).GetInt(NewTriggerId());
        m_count = 0;
    }

    // Undo is no trigger to count, but it may bring back a divisor.
    bool CanRelink(int in) const override { return in == kDivisor; }

    int m_divisor = 1;
    int m_count = 0;
};

/// Passes the trigger with which its Boolean turns to this value.
template <bool kValue>
class CInstBoolEdge : public CInst {
public:
    using CInst::CInst;

private:
    static constexpr int kVersionWithState = 40;

    void L2R_Trigger(int id, int in) override
    {
        const bool state = In(0).GetBoolean(id);
        if (std::exchange(m_state, state) != state && state == kValue)
            Out(0).SendTrigger(id);
    }

    void SaveExtra(ArchiveWriter& archive) override { archive.WriteBool(m_state); }
    void LoadExtra(ArchiveReader& archive, int version) override
    {
        m_state = version >= kVersionWithState && archive.ReadBool();
    }

    bool m_state = false;
};

class CInstBoolToTriggerUp : public CInstBoolEdge<true> {
    using CInstBoolEdge::CInstBoolEdge;
};

class CInstBoolToTriggerDown : public CInstBoolEdge<false> {
    using CInstBoolEdge::CInstBoolEdge;
};

/// Passes the trigger with which its Int goes from one given value to another.
class CInstIntTransition : public CInst {
public:
    using CInst::CInst;

private:
    enum { kValue, kFrom, kTo };

    void L2R_Trigger(int id, int in) override
    {
        if (in != kValue)
            return;
        const int from = Read(kFrom), to = Read(kTo), value = Read(kValue);
        if (std::exchange(m_previous, value) == from && value == to)
            Out(0).SendTrigger(id);
    }

    void Refresh() override { m_previous = Read(kValue); }
    int Read(int in) const { return In(in).GetInt(NewTriggerId()); }

    int m_previous = -1;
};

/// "Trigger Blocker": passes the value, and no trigger.
class CInstFloatTrigStop : public CInst {
    using CInst::CInst;
    float R2L_GetFloat(int id, int out) override { return In(0).GetFloat(id); }
    void L2R_AnnounceTrigger(int id, int in) override {}
};

/// Passes every trigger, and no value.
class CInstFloatToTrigger : public CInst {
    using CInst::CInst;
    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
    bool CanRelink(int in) const override { return false; }
};

/// Passes nothing, and does nothing.
class CInstSync : public CInst {
    using CInst::CInst;
};
