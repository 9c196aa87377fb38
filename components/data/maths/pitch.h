#pragma once

#include "components/data/holder.h"
#include "components/data/triggers/after_load.h"
#include "model/synth.h"

#include <cmath>

/// "Pitch to Frequency": in cycles a sample, with 440 Hz at pitch 57.
class CInstFloatPitchToFreq : public CInstHolder<float, SpeaksAfterLoad> {
    using CInstHolder::CInstHolder;

    void Update(const ValueRequest& request) override
    {
        m_value = 440 * std::exp2((In(0).GetFloat(request.id) - 57) / 12) / GetSynth().GetSampleRate();
    }

    void L2R_Trigger(int id, int in) override { Out(0).SendTrigger(id); }
    void OnSampleRateChange() override { Speak(); }
};
