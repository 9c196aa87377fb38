#pragma once

#include "model/roster.h"
#include "model/synth_service.h"

class CSynth;

/// A component that hears when devices have come or gone.
class DeviceFollower {
public:
    virtual void FollowDevices() = 0;
    /// An audio device has started for the schematic.
    virtual void FollowDriver() {}

protected:
    ~DeviceFollower() = default;
};

/// Those of a schematic.
struct DeviceFollowers : SynthService, Roster<DeviceFollower> {
    explicit DeviceFollowers(CSynth&) {}
};
