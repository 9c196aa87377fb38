#include "engine/devices/machine_hardware.h"

#include "platform/audio/jack_driver.h"
#include "platform/audio/jack_stream.h"
#include "platform/audio/port_audio.h"
#include "platform/midi/system_midi.h"

#include <algorithm>
#include <utility>

namespace {

const std::string kJack = "JACK";

} // namespace

bool MachineHardware::Look()
{
    const std::vector<std::string> jack(IsJackServerRunning(), kJack);
    std::vector<std::string> pcm = PortAudioDeviceNames();
    if (pcm.empty())
        pcm = jack;
    return Update(DeviceKind::Driver, jack) | Update(DeviceKind::Pcm, pcm) |
           Update(DeviceKind::MidiInput, SystemMidiInputNames()) |
           Update(DeviceKind::MidiOutput, SystemMidiOutputNames());
}

bool MachineHardware::Update(DeviceKind kind, const std::vector<std::string>& present)
{
    bool changed = false;
    Devices& devices = Of(kind);
    for (Device& device : devices) {
        const bool wasThere = std::exchange(device.isThere, std::ranges::count(present, device.name) > 0);
        changed |= device.isThere != wasThere;
    }
    for (const std::string& name : present) {
        if (std::ranges::count(devices, name, &Device::name) > 0)
            continue;
        devices.push_back({name});
        changed = true;
    }
    return changed;
}

std::vector<std::string> MachineHardware::Names(DeviceKind kind)
{
    std::vector<std::string> names;
    for (const auto& [name, isThere] : Of(kind))
        names.push_back(isThere ? name : name + (name == kJack ? " (not running)" : " (gone)"));
    return names;
}

bool MachineHardware::IsThere(DeviceKind kind, int id)
{
    return id >= 0 && id < std::ssize(Of(kind)) && Of(kind)[id].isThere;
}

std::unique_ptr<AudioDriver> MachineHardware::MakeDriver(int)
{
    return MakeJackDriver();
}

PcmError MachineHardware::OpenPcmStream(const PcmStreamRequest& request, std::unique_ptr<PcmStream>& stream)
{
    const std::string& name = Of(DeviceKind::Pcm).at(request.device).name;
    return name == kJack ? OpenJackStream(request, stream) : OpenPortAudioStream(name, request, stream);
}

std::unique_ptr<MidiInputPort> MachineHardware::OpenMidiInput(int id, MidiInputPort::Handler handler)
{
    return OpenSystemMidiInput(Of(DeviceKind::MidiInput).at(id).name, std::move(handler));
}

std::unique_ptr<MidiOutputPort> MachineHardware::OpenMidiOutput(int id)
{
    return OpenSystemMidiOutput(Of(DeviceKind::MidiOutput).at(id).name);
}
