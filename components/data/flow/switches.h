/// Components that pass on one of two inputs: a switch the one that changed last, a select the one that a Boolean
/// names.
#pragma once

#include "components/data/holder.h"

template <class T>
class CInstSwitch : public CInstComputedHolder<T> {
public:
    using CInstComputedHolder<T>::CInstComputedHolder;
    bool ActsOn(int in) const override { return true; }
    bool KeepsWhenUnlinked() const override { return true; }
    /// That says which input is selected, and not what comes there.
    bool RecordHolds(int in) const override { return in != m_second; }

protected:
    CInstInput& Selected() const { return this->In(m_second); }
    void Compute(int id) override { this->m_value = Pull<T>(Selected(), id); }

    /// False for a trigger that has come this way before.
    bool Turn(int id, int in)
    {
        const bool isNew = m_trigger.Enter(id);
        return std::exchange(m_second, in == 1) != (in == 1) || isNew;
    }

    void L2R_Trigger(int id, int in) override
    {
        if (!Turn(id, in))
            return;
        this->Recompute(id);
        this->Out(0).SendTrigger(id);
    }

private:
    static constexpr int kVersionWithSelection = 40;

    /// It will send a trigger, whichever input it selects.
    bool R2L_HasPendingTrigger(int id, int out) override
    {
        return this->In(0).HasPendingTrigger(id) || this->In(1).HasPendingTrigger(id);
    }

    void OnInputLinksChanged(int in) override
    {
        this->Forget();
        if (!this->In(in).IsLinked() && in == m_second)
            this->L2R_Trigger(this->NewTriggerId(), in);
    }

    void SaveExtra(ArchiveWriter& archive) override { archive.WriteBool(m_second); }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        m_second = version >= kVersionWithSelection && archive.ReadBool();
        this->Forget();
    }

    bool m_second = false;
    OncePerId m_trigger;
};

class CInstLSwitchFloat : public CInstSwitch<float> {
    using CInstSwitch::CInstSwitch;
};

/// Sends an id of its own, and ignores that when it comes back.
class CInstLSwitchInt : public CInstSwitch<int> {
    using CInstSwitch::CInstSwitch;

    void L2R_Trigger(int id, int in) override
    {
        if (id == m_sent || !Turn(id, in))
            return;
        Recompute(id);
        Out(0).SendTrigger(m_sent = NewTriggerId());
    }

    int m_sent = -1;
};

/// Keeps no text: each pull goes through.
class CInstLSwitchString : public CInstSwitch<std::string> {
    using CInstSwitch::CInstSwitch;

    void Compute(int id) override {}
    std::string R2L_GetString(int id, CInstReference* reference, int out) override
    {
        return Selected().GetString(id, reference);
    }
};

/// Keeps its array when what is linked has none.
class CInstLSwitchGraph : public CInstSwitch<FloatArray> {
    using CInstSwitch::CInstSwitch;

    void Compute(int id) override
    {
        if (const FloatArray* array = Selected().GetFloatArray(id))
            m_value = *array;
        else if (!Selected().IsLinked())
            m_value.clear();
    }
};

template <class T>
class CInstSelect : public CInstHolder<T> {
public:
    using CInstHolder<T>::CInstHolder;

protected:
    enum { kIfFalse, kIfTrue, kCondition };

    virtual CInstInput& Selected(int id) { return this->In(this->In(kCondition).GetBoolean(id) ? kIfTrue : kIfFalse); }

    /// As of the last trigger on the Boolean.
    bool m_condition = false;

private:
    static constexpr int kVersionWithCondition = 75;

    void L2R_Trigger(int id, int in) override
    {
        const bool condition = this->In(kCondition).GetBoolean(id);
        if (in == kCondition ? std::exchange(m_condition, condition) == condition : condition != (in == kIfTrue))
            return;
        m_pull = {};
        this->Out(0).SendTrigger(id);
    }

    void Update(const ValueRequest& request) override
    {
        if (m_pull.Enter(request.id))
            this->m_value = Pull<T>(Selected(request.id), request.id);
    }

    void SaveExtra(ArchiveWriter& archive) override { archive.WriteBool(m_condition); }
    void LoadExtra(ArchiveReader& archive, int version) override
    {
        m_condition = version >= kVersionWithCondition && archive.ReadBool();
    }

    OncePerId m_pull;
};

class CInstBSelFloat : public CInstSelect<float> {
    using CInstSelect::CInstSelect;
};

/// Follows its Boolean only when that sends a trigger.
class CInstBSelInt : public CInstSelect<int> {
    using CInstSelect::CInstSelect;
    CInstInput& Selected(int id) override { return In(m_condition ? kIfTrue : kIfFalse); }
};

/// Keeps no text.
class CInstBSelString : public CInstSelect<std::string> {
    using CInstSelect::CInstSelect;

    std::string R2L_GetString(int id, CInstReference* reference, int out) override
    {
        return Selected(id).GetString(id, reference);
    }
};
