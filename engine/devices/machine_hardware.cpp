#include "engine/devices/machine_hardware.h"

#include "platform/audio/jack_driver.h"
#include "platform/audio/port_audio.h"
#include "platform/midi/system_midi.h"

namespace {

using Names = std::vector<std::string>;

const Names& AskOnce(std::optional<Names>& kept, Names (*ask)())
{
    return kept ? *kept : kept.emplace(ask());
}

} // namespace

Names MachineHardware::DriverNames()
{
    return AskOnce(m_drivers, [] { return IsJackServerRunning() ? Names{"JACK"} : Names{}; });
}

std::unique_ptr<AudioDriver> MachineHardware::MakeDriver(int)
{
    return MakeJackDriver();
}

Names MachineHardware::PcmDeviceNames()
{
    return AskOnce(m_pcmDevices, PortAudioDeviceNames);
}

PcmError MachineHardware::OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream)
{
    return OpenPortAudioStream(request, stream);
}

Names MachineHardware::MidiInputNames()
{
    return AskOnce(m_midiInputs, SystemMidiInputNames);
}

Names MachineHardware::MidiOutputNames()
{
    return AskOnce(m_midiOutputs, SystemMidiOutputNames);
}

std::unique_ptr<MidiInputPort> MachineHardware::OpenMidiInput(int id, MidiInputPort::Handler handler)
{
    return OpenSystemMidiInput(MidiInputNames().at(id), std::move(handler));
}

std::unique_ptr<MidiOutputPort> MachineHardware::OpenMidiOutput(int id)
{
    return OpenSystemMidiOutput(MidiOutputNames().at(id));
}
