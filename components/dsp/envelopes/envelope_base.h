#pragma once

#include "engine/streams/poly/voice_envelope.h"
#include "engine/streams/stream_component.h"

/// The base of the envelopes, which follow a voice without any wiring. The code of one keeps a variable "stage" and
/// perhaps "fastRelease"; the sound process writes both, and ends a voice when the stages say so.
class CInstPolyADSRBase : public CInstDynBase2, public VoiceEnvelope {
public:
    using CInstDynBase2::CInstDynBase2;

protected:
    /// How long the envelope keeps its voice alive.
    enum class Hold { Never, UntilEnded, UntilEndedAndKeyUp };

    /// For PolyEnvRelease.
    void BindToVoice(CSoundProcess& process, int lane, Hold hold) const;
    /// Nothing for an unknown name.
    void SetVariable(CSoundProcess& process, int lane, std::string_view name, float value) const;

private:
    void InitDataExtra(CPolySection& section) override;
};
