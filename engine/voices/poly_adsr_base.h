#pragma once

#include "engine/dyn_base2.h"

/// The base of the envelopes, which follow a voice without any wiring. The code of one keeps a variable "stage" and
/// perhaps "fastRelease"; the sound process writes both, and ends a voice when the stages say so.
class CInstPolyADSRBase : public CInstDynBase2 {
public:
    using CInstDynBase2::CInstDynBase2;

    /// The lane's voice starts or changes: load its rates from the inputs.
    virtual void PolyEnvAttack(int id, CSoundProcess& process, int lane) {}
    /// The lane is to drive this envelope: call BindToVoice.
    virtual void PolyEnvRelease(int id, CSoundProcess& process, int lane) = 0;
    /// The lane's key is about to go up.
    virtual void ResetLane(CSoundProcess& process, int lane) = 0;

protected:
    /// How long the envelope keeps its voice alive.
    enum class Hold { Never, UntilEnded, UntilEndedAndKeyUp };

    void BindToVoice(CSoundProcess& process, int lane, Hold hold) const;
    /// Nothing for an unknown name.
    void SetVariable(CSoundProcess& process, int lane, std::string_view name, float value) const;

private:
    void InitDataExtra(CPolySection& section) override;
};
