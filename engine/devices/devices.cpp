#include "engine/devices/devices.h"

#include "catalogue/kinds.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/device_selector.h"
#include "engine/devices/hardware.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/streams/sound_output.h"
#include "engine/streams/stream_engine.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/messages.h"

namespace {

/// An input device takes the ports' place.
void AddInputDevice(CInstCustom& root, Kind kind, const DeviceChannels<CInstAllIn>& channels)
{
    if (channels.empty())
        return;
    CInst* device = root.RefusesSecond(kind) ? root.FindInstByKind(kind) : root.AddInst(kind, {});
    for (const auto& [channel, port] : channels) {
        CInstOutput* source = device->GetOutput(channel);
        for (CLink* link : LinkList(port->Out(0).Links())) {
            if (source && root.Connect(*source, link->End()))
                root.Contents().DeleteLink(*link);
        }
    }
}

/// An output device listens in at the ports.
void AddOutputDevice(CInstCustom& root, Kind kind, const DeviceChannels<CInstAllOut>& channels)
{
    if (channels.empty())
        return;
    CInst* device = root.AddInst(kind, {});
    for (const auto& [channel, port] : channels) {
        CInstInput* sink = device->GetInput(channel);
        for (const CLink* link : sink ? port->In(0).Links() : LinkList{})
            root.Connect(link->Start(), *sink);
    }
}

} // namespace

bool IsAudio(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Mono || connector.GetType() == ConnectorType::Stream;
}

bool IsMidi(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Midi;
}

bool HasSoundToPlay(const CInst* output)
{
    return std::ranges::any_of(output->Inputs(), &Connector::IsLinked);
}

std::vector<DeviceSelector*> AudioOutputsOf(CInstCustom& module)
{
    std::vector<DeviceSelector*> outputs;
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut})
        module.ForEachModule([&](CInstCustom& each) {
            for (const auto& inst : each.Insts())
                if (inst->GetKind() == kind)
                    outputs.push_back(static_cast<DeviceSelector*>(inst.get()));
        });
    std::ranges::stable_partition(outputs, HasSoundToPlay);
    return outputs;
}

bool HasAudioOutput(CSynth& synth)
{
    return std::ranges::any_of(AudioOutputsOf(synth.Root()), HasSoundToPlay);
}

void AddMissingDeviceComponents(CSynth& synth)
{
    CInstCustom& root = synth.Root();
    const auto lacks = [&](Kind kind) { return !root.FindInstByKind(kind); };

    // The inputs come first, for a link that runs straight from an input port to an output port.
    if (lacks(Kind::MidiIn))
        AddInputDevice(root, Kind::MidiIn, ChannelsOf(root.InPorts(), IsMidi));
    AddInputDevice(root, Kind::AsioIn, ChannelsOf(root.InPorts(), IsAudio));
    if (lacks(Kind::MidiOut))
        AddOutputDevice(root, Kind::MidiOut, ChannelsOf(root.OutPorts(), IsMidi));
    if (!HasAudioOutput(synth)) {
        const auto channels = ChannelsOf(root.OutPorts(), IsAudio);
        AddOutputDevice(root, Kind::AsioOut, channels);
        AddOutputDevice(root, Kind::DirectSoundOut, channels);
    }
}

void AddPluginChannels(CSynth& synth)
{
    CInstCustom& root = synth.Root();
    AddInputDevice(root, Kind::ExternalMidiIn, ChannelsOf(root.InPorts(), IsMidi));
    for (CInstAllIn* port : root.InPorts())
        if (IsAudio(port->Outside()))
            AddInputDevice(root, Kind::VstInput, {{0, port}});
    AddOutputDevice(root, Kind::ExternalMidiOut, ChannelsOf(root.OutPorts(), IsMidi));
    for (CInstAllOut* port : root.OutPorts())
        if (IsAudio(port->Outside()))
            AddOutputDevice(root, Kind::ExternalMonoOut, {{0, port}});
    for (SoundOutput* output : StreamsOf(synth).PluginOutputs().Members())
        output->ReLinkAll(synth.NewTriggerId());
}

bool SelectFirstAudioDevice(CInstCustom& module)
{
    const StreamEngine& engine = StreamsOf(module.GetSynth());
    const std::string faults = CollectMessages([&] {
        for (DeviceSelector* output : AudioOutputsOf(module)) {
            if (!engine.GetRunningOutput())
                output->SelectAt(0, DeviceSelector::Notify::Yes);
        }
    });
    if (!faults.empty())
        ShowMessage(faults);
    return engine.GetRunningOutput();
}

void TakeDevices(CSynth& synth)
{
    SetDirectSoundSynth(&synth.Service<SynthAudio>());
    SetAsioSynth(&synth.Service<SynthAudio>());
    ReopenMidiDevices(&synth.Service<SynthMidi>());
}

bool FollowDevices(CSynth& synth)
{
    synth.Service<SynthAudio>().UpdateSampleRate(); // PipeWire may have changed it
    const bool isSilenced = AsioStopIfLost() || CDXLMain::StopIfLost();
    if (!CurrentHardware().Look() && !isSilenced)
        return false;
    CloseLostMidiDevices();
    synth.Service<DeviceFollowers>().ForEach([](DeviceFollower& component) { component.FollowDevices(); });
    TakeDevices(synth);
    if (isSilenced && !StreamsOf(synth).GetRunningOutput())
        ShowMessage("The sound has stopped, since its sound card or JACK server has gone.\n"
                    "It goes on as soon as that is back.");
    return true;
}
