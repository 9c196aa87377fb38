#pragma once

#include "engine/streams/poly/poly_section.h"
#include "engine/streams/program/sound_process.h"
#include "engine/streams/stream_component.h"

/// Makes a stream component an envelope, which follows a voice without any wiring. Its code keeps a variable "stage"
/// and perhaps "fastRelease"; the sound process writes both, and ends a voice when the stages say so.
template <class Base>
class WithEnvelope : public Base, public VoiceEnvelope {
public:
    using Base::Base;

protected:
    /// How long the envelope keeps its voice alive.
    enum class Hold { Never, UntilEnded, UntilEndedAndKeyUp };

    /// For PolyEnvRelease.
    void BindToVoice(CSoundProcess& process, int lane, Hold hold) const
    {
        process.AddReleaseAddress(lane, {.stageOffset = this->GetVariableOffset("stage"),
                                         .fastReleaseOffset = this->GetVariableOffset("fastRelease"),
                                         .holdsLane = hold != Hold::Never,
                                         .holdsWhileGate = hold == Hold::UntilEndedAndKeyUp});
    }

    /// Nothing for an unknown name.
    void SetVariable(CSoundProcess& process, int lane, std::string_view name, float value) const
    {
        process.Block().Set(this->GetVariableOffset(name), lane, value);
    }

    /// The release that follows works out its slope anew.
    void ResetLane(CSoundProcess& process, int lane) override { SetVariable(process, lane, "bcalculated", 0); }

    /// Outside the voices it starts with the sound.
    void InitSound(int id, CSoundProcess& process, int lane) override
    {
        Base::InitSound(id, process, lane);
        PolyEnvAttack(id, process, lane);
        PolyEnvRelease(id, process, lane);
    }

private:
    void R2L_GetEnvelopes(int id, CPolySection& section, int out) override
    {
        Base::R2L_GetEnvelopes(id, section, out);
        section.AddActiveEnvelope(*this);
    }

    void InitData(CPolySection& section) override
    {
        Base::InitData(section);
        section.AddFollower(*this);
        for (const char* name : {"stage", "release", "bcalculated"}) // they change a few times in a note
            section.AddSteadyVariable(this->GetVariableOffset(name));
    }
};

using CInstPolyADSRBase = WithEnvelope<CInstDynBase2>;
