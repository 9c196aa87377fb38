#pragma once

class CSoundProcess;

/// A component that takes part in each voice of its section. No link stands between them: these are gathered.
class VoiceFollower {
public:
    /// The lane's voice starts or changes: give it the values that it is to play with.
    virtual void PolyEnvAttack(int id, CSoundProcess& process, int lane) {}

protected:
    ~VoiceFollower() = default;
};

/// One that has a say in how long the voice lasts.
class VoiceEnvelope : public VoiceFollower {
public:
    /// Binds the envelope to the lane's voice: the process notes where its stage is, and releases it when the key goes
    /// up.
    virtual void PolyEnvRelease(int id, CSoundProcess& process, int lane) = 0;
    /// The lane's key is about to go up.
    virtual void ResetLane(CSoundProcess& process, int lane) = 0;

protected:
    ~VoiceEnvelope() = default;
};
