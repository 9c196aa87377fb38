#pragma once

#include "platform/audio/audio_driver.h"
#include "platform/audio/pcm_stream.h"
#include "platform/midi/midi_port.h"

#include <memory>
#include <string>
#include <vector>

enum class DeviceKind { Driver, Pcm, MidiInput, MidiOutput };

/// What the device layers are plugged into. A position in a list of names is that device's id. Schematics store the
/// positions, so a list only grows: a device that has gone keeps its place. This base class is a machine without any.
class Hardware {
public:
    virtual ~Hardware() = default;

    /// Finds out which devices there are now. Answers whether any has come or gone.
    virtual bool Look() { return false; }
    virtual std::vector<std::string> Names(DeviceKind) { return {}; }
    virtual bool IsThere(DeviceKind kind, int id) { return id >= 0 && id < std::ssize(Names(kind)); }

    virtual std::unique_ptr<AudioDriver> MakeDriver(int /*id*/) { return nullptr; }
    virtual PcmError OpenPcmStream(const PcmStreamRequest&, std::unique_ptr<PcmStream>&)
    {
        return PcmError::DeviceUnavailable;
    }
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
