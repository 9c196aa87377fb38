#pragma once

#include "model/inst.h"
#include "model/synth.h"

class CInstSampleRate : public CInst {
public:
    using CInst::CInst;

private:
    float R2L_GetFloat(int id, int out) override { return GetSynth().GetSampleRate(); }
    void OnSampleRateChange() override { Out(0).SendTrigger(NewTriggerId()); }
    void Register() override { OnSampleRateChange(); }
};
