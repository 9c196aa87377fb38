#pragma once

#include "platform/audio/audio_driver.h"
#include "platform/audio/pcm_stream.h"
#include "platform/midi/midi_port.h"

#include <memory>
#include <string>
#include <vector>

/// What the device layers are plugged into. A position in a list of names is that device's id, and the lists don't
/// change, because schematics store the positions. This base class is a machine without any device.
class Hardware {
public:
    virtual ~Hardware() = default;

    virtual std::vector<std::string> DriverNames() { return {}; }
    virtual std::unique_ptr<AudioDriver> MakeDriver(int /*id*/) { return nullptr; }

    virtual std::vector<std::string> PcmDeviceNames() { return {}; }
    virtual PcmError OpenPcmStream(const PcmStreamRequest&, std::unique_ptr<PcmStream>&)
    {
        return PcmError::DeviceUnavailable;
    }

    virtual std::vector<std::string> MidiInputNames() { return {}; }
    virtual std::vector<std::string> MidiOutputNames() { return {}; }
    /// Both throw MidiPortError.
    virtual std::unique_ptr<MidiInputPort> OpenMidiInput(int id, MidiInputPort::Handler handler);
    virtual std::unique_ptr<MidiOutputPort> OpenMidiOutput(int id);
};

/// The hardware of the innermost HardwareScope; outside any, a machine without devices.
Hardware& CurrentHardware();

/// Plugs the device layers into some hardware for as long as it lives. Whatever is open is closed at both ends.
class HardwareScope {
public:
    explicit HardwareScope(Hardware& hardware);
    ~HardwareScope();

    HardwareScope(const HardwareScope&) = delete;
    HardwareScope& operator=(const HardwareScope&) = delete;

private:
    Hardware& m_previous;
};
