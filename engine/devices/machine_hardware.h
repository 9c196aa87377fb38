#pragma once

#include "engine/devices/hardware.h"

#include <optional>

/// The real thing: JACK, PortAudio and the system's MIDI ports, each list as it was when it was first asked for.
class MachineHardware final : public Hardware {
public:
    std::vector<std::string> DriverNames() override;
    std::unique_ptr<AudioDriver> MakeDriver(int id) override;
    std::vector<std::string> PcmDeviceNames() override;
    PcmError OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream) override;
    std::vector<std::string> MidiInputNames() override;
    std::vector<std::string> MidiOutputNames() override;
    std::unique_ptr<MidiInputPort> OpenMidiInput(int id, MidiInputPort::Handler handler) override;
    std::unique_ptr<MidiOutputPort> OpenMidiOutput(int id) override;

private:
    std::optional<std::vector<std::string>> m_drivers, m_pcmDevices, m_midiInputs, m_midiOutputs;
};
