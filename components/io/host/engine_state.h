/// Components that ask the engine how it runs, or tell it.
#pragma once

#include "components/data/triggers/after_load.h"
#include "components/io/host/studio_help.h"
#include "model/bases/option_selector.h"
#include "model/synth.h"

class CInstSampleRate : public HelpsInStudio<SpeaksAfterLoad> {
public:
    using HelpsInStudio::HelpsInStudio;

private:
    float R2L_GetFloat(int id, int out) override { return GetSynth().GetSampleRate(); }
    void OnSampleRateChange() override { Speak(); }
};

class CInstClearAudio final : public CInst {
public:
    using CInst::CInst;
    void L2R_Trigger(int id, int in) override { GetSynth().ResetVoices(); }
};

/// Settings: the one that is chosen from its list.
class CInstXSettings final : public CInstOptionSelector {
public:
    explicit CInstXSettings(const Placement& placement);

    void SelectAt(int option, Notify notify) override;
    float R2L_GetFloat(int id, int out) override;

private:
    int GetListRows() const override
    {
        return std::max(RowCentre(GetOptionCount()), CInstOptionSelector::GetListRows());
    }
};

/// Developer: a module that holds one isn't offered to users who build from finished blocks.
struct CInstLowLevel final : CInst {
    using CInst::CInst;
};
