#pragma once

class CSoundProcess;

/// What a voice asks of each envelope in its section. No link stands between them: the envelopes are gathered.
class VoiceEnvelope {
public:
    /// The lane's voice starts or changes: load its rates from the inputs.
    virtual void PolyEnvAttack(int id, CSoundProcess& process, int lane) {}
    /// The lane is to drive this envelope: give the process a release address.
    virtual void PolyEnvRelease(int id, CSoundProcess& process, int lane) = 0;
    /// The lane's key is about to go up.
    virtual void ResetLane(CSoundProcess& process, int lane) = 0;

protected:
    ~VoiceEnvelope() = default;
};
