#pragma once

#include "engine/devices/hardware.h"

#include <array>

/// The real thing: JACK, PortAudio and the system's MIDI ports. Nothing is there before the first look.
class MachineHardware final : public Hardware {
public:
    bool Look() override;
    std::vector<std::string> Names(DeviceKind kind) override;
    bool IsThere(DeviceKind kind, int id) override;

    std::unique_ptr<AudioDriver> MakeDriver(int id) override;
    PcmError OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream) override;
    std::unique_ptr<MidiInputPort> OpenMidiInput(int id, MidiInputPort::Handler handler) override;
    std::unique_ptr<MidiOutputPort> OpenMidiOutput(int id) override;

private:
    struct Device {
        std::string name;
        bool isThere = true;
    };
    using Devices = std::vector<Device>;

    Devices& Of(DeviceKind kind) { return m_devices[static_cast<int>(kind)]; }
    bool Update(DeviceKind kind, const std::vector<std::string>& present);

    std::array<Devices, 4> m_devices{Devices{{"JACK", false}}};
};
