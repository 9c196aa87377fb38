#include "components/dsp/envelopes/envelope_base.h"

#include "engine/streams/poly/poly_section.h"
#include "engine/streams/program/sound_process.h"

void CInstPolyADSRBase::InitDataExtra(CPolySection& section)
{
    section.AddADSR(*this);
    for (const char* name : {"stage", "release", "bcalculated"}) // they change a few times in a note
        section.AddSteadyVariable(GetVariableOffset(name));
}

void CInstPolyADSRBase::BindToVoice(CSoundProcess& process, int lane, Hold hold) const
{
    process.AddReleaseAddress(lane, {.stageOffset = GetVariableOffset("stage"),
                                     .fastReleaseOffset = GetVariableOffset("fastRelease"),
                                     .holdsLane = hold != Hold::Never,
                                     .holdsWhileGate = hold == Hold::UntilEndedAndKeyUp});
}

void CInstPolyADSRBase::SetVariable(CSoundProcess& process, int lane, std::string_view name, float value) const
{
    process.Block().Set(GetVariableOffset(name), lane, value);
}
