#include "engine/voices/poly_adsr_base.h"

#include "engine/sound_process.h"
#include "engine/voices/poly_section.h"

void CInstPolyADSRBase::InitDataExtra(CPolySection& section)
{
    section.AddADSR(*this);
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
