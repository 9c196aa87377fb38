/// Components that keep their input's value as it was at the last trigger.
#pragma once

#include "components/data/holder.h"

template <class T, int kVersionWithValue = IsArray<T> ? 0 : 40>
class CInstSampleAndHold : public CInstRecordedHolder<T, kVersionWithValue> {
public:
    using CInstRecordedHolder<T, kVersionWithValue>::CInstRecordedHolder;

protected:
    enum { kValue, kSample };

    void L2R_Trigger(int id, int in) override
    {
        if (in != kSample)
            return;
        this->m_value = Pull<T>(this->In(kValue), id);
        this->Out(0).SendTrigger(id);
    }
};

// clang-format off
struct CInstTSwitchFloat       : CInstSampleAndHold<float>       { using CInstSampleAndHold::CInstSampleAndHold; };
struct CInstTSwitchString      : CInstSampleAndHold<std::string> { using CInstSampleAndHold::CInstSampleAndHold; };
struct CInstTSwitchFloatArray  : CInstSampleAndHold<FloatArray>  { using CInstSampleAndHold::CInstSampleAndHold; };
struct CInstTSwitchIntArray    : CInstSampleAndHold<IntArray>    { using CInstSampleAndHold::CInstSampleAndHold; };
struct CInstTSwitchStringArray : CInstSampleAndHold<StringArray> { using CInstSampleAndHold::CInstSampleAndHold; };
// clang-format on

/// This one alone samples once for each id.
class CInstTSwitchInt : public CInstSampleAndHold<int> {
    using CInstSampleAndHold::CInstSampleAndHold;

    void L2R_Trigger(int id, int in) override
    {
        if (in == kSample && m_trigger.Enter(id))
            CInstSampleAndHold::L2R_Trigger(id, in);
    }

    OncePerId m_trigger;
};

class CInstTSwitchArea : public CInst {
    using CInst::CInst;
    enum { kValue, kSample };

    void L2R_Trigger(int id, int in) override
    {
        if (in != kSample)
            return;
        m_area = In(kValue).GetArea(id).value_or(m_area);
        Out(0).SendTrigger(id);
    }

    std::optional<RectF> R2L_GetArea(int id, int out) override { return m_area; }

    RectF m_area;
};
