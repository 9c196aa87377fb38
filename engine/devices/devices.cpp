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

/// The root module's connectors of some kind, as they are seen from within.
std::vector<CInstOutput*> Entrances(CInstCustom& root, bool (*wanted)(const Connector&))
{
    std::vector<CInstOutput*> entrances;
    for (const CInstAllIn* port : root.InPorts()) {
        if (wanted(port->Out(0)))
            entrances.push_back(&port->Out(0));
    }
    return entrances;
}

std::vector<CInstInput*> Exits(CInstCustom& root, bool (*wanted)(const Connector&))
{
    std::vector<CInstInput*> exits;
    for (const CInstAllOut* port : root.OutPorts()) {
        if (wanted(port->In(0)))
            exits.push_back(&port->In(0));
    }
    return exits;
}

/// An input device takes the entrances' place: one output for each, or its only one for all.
void AddInputDevice(CInstCustom& root, Kind kind, const std::vector<CInstOutput*>& entrances)
{
    CInst* device = entrances.empty()          ? nullptr
                    : root.RefusesSecond(kind) ? root.FindInstByKind(kind)
                                               : root.AddInst(kind, {});
    for (size_t channel = 0; device && channel < entrances.size(); ++channel) {
        CInstOutput* source = device->GetOutput(IsMidi(*entrances[channel]) ? 0 : channel);
        for (CLink* link : LinkList(entrances[channel]->Links())) {
            if (source && root.Connect(*source, link->End()))
                root.Contents().DeleteLink(*link);
        }
    }
}

/// An output device listens in at the exits.
void AddOutputDevice(CInstCustom& root, Kind kind, const std::vector<CInstInput*>& exits)
{
    CInst* device = exits.empty() ? nullptr : root.AddInst(kind, {});
    for (size_t channel = 0; device && channel < exits.size(); ++channel) {
        CInstInput* sink = device->GetInput(IsMidi(*exits[channel]) ? 0 : channel);
        for (const CLink* link : sink ? exits[channel]->Links() : LinkList{})
            root.Connect(link->Start(), *sink);
    }
}

bool HasSoundToPlay(const CInst* output)
{
    return std::ranges::any_of(output->Inputs(), &Connector::IsLinked);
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

    // The inputs come first, for a link that runs straight from an entrance to an exit.
    if (lacks(Kind::MidiIn))
        AddInputDevice(root, Kind::MidiIn, Entrances(root, IsMidi));
    if (lacks(Kind::AsioIn))
        AddInputDevice(root, Kind::AsioIn, Entrances(root, IsAudio));
    if (lacks(Kind::MidiOut))
        AddOutputDevice(root, Kind::MidiOut, Exits(root, IsMidi));
    if (!HasAudioOutput(synth)) {
        std::vector<CInstInput*> exits = Exits(root, IsAudio);
        if (exits.size() == 1)
            exits.push_back(exits[0]); // for both ears
        AddOutputDevice(root, Kind::AsioOut, exits);
        AddOutputDevice(root, Kind::DirectSoundOut, exits);
    }
}

void AddPluginChannels(CSynth& synth)
{
    CInstCustom& root = synth.Root();
    AddInputDevice(root, Kind::ExternalMidiIn, Entrances(root, IsMidi));
    for (CInstOutput* entrance : Entrances(root, IsAudio))
        AddInputDevice(root, Kind::VstInput, {entrance});
    AddOutputDevice(root, Kind::ExternalMidiOut, Exits(root, IsMidi));
    for (CInstInput* exit : Exits(root, IsAudio))
        AddOutputDevice(root, Kind::ExternalMonoOut, {exit});
    for (SoundOutput* output : StreamsOf(synth).PluginOutputs().Members())
        output->ReLinkAll(synth.NewTriggerId());
}

bool SelectFirstAudioDevice(CInstCustom& module)
{
    const StreamEngine& engine = StreamsOf(module.GetSynth());
    for (DeviceSelector* output : AudioOutputsOf(module)) {
        if (!engine.GetRunningOutput())
            output->SelectAt(0, DeviceSelector::Notify::Yes);
    }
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
    const bool isSilenced = AsioStopIfLost() || CDXLMain::StopIfLost();
    if (isSilenced)
        ShowMessage("The sound has stopped, since its sound card or JACK server has gone.\n"
                    "It goes on as soon as that is back.");
    if (!CurrentHardware().Look() && !isSilenced)
        return false;
    CloseLostMidiDevices();
    synth.Service<DeviceFollowers>().ForEach([](DeviceFollower& component) { component.FollowDevices(); });
    TakeDevices(synth);
    return true;
}
