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
    /// The lane is to drive this envelope: give the process a release address.
    virtual void PolyEnvRelease(int id, CSoundProcess& process, int lane) = 0;
    /// The lane's key is about to go up.
    virtual void ResetLane(CSoundProcess& process, int lane) = 0;

protected:
    ~VoiceEnvelope() = default;
};
