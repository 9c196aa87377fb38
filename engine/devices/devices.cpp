#include "engine/devices/devices.h"

#include "catalogue/symbol.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/device_selector.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/streams/sound_output.h"
#include "engine/streams/stream_engine.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wiring/link.h"

namespace {

bool IsAudio(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Mono || connector.GetType() == ConnectorType::Stream;
}

bool IsMidi(const Connector& connector)
{
    return connector.GetType() == ConnectorType::Midi;
}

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

/// Low latency first, but not before an output that has something to play.
std::vector<DeviceSelector*> OutputsByPreference(CInstCustom& root)
{
    std::vector<DeviceSelector*> outputs;
    for (const Kind kind : {Kind::AsioOut, Kind::DirectSoundOut}) {
        if (CInst* output = root.FindInstByKind(kind))
            outputs.push_back(static_cast<DeviceSelector*>(output));
    }
    std::ranges::stable_partition(
        outputs, [](CInst* output) { return std::ranges::any_of(output->Inputs(), &Connector::IsLinked); });
    return outputs;
}

bool SelectFirstAmong(CInstCustom& module)
{
    const SynthAudio& audio = module.GetSynth().Service<SynthAudio>();
    const auto isSelected = [&] { return audio.IsAsioSelected() || audio.IsDirectSoundSelected(); };
    for (DeviceSelector* output : OutputsByPreference(module)) {
        if (!isSelected())
            output->SelectAt(0, DeviceSelector::Notify::Yes);
    }
    return isSelected();
}

/// The outsides of those ports that are linked within. One that isn't must stay free to forget its type.
template <class Port>
auto Outsides(const std::vector<Port*>& ports, bool (*wanted)(const Connector&))
{
    std::vector<decltype(&ports.front()->Outside())> outsides;
    for (Port* port : ports) {
        const bool isLinked = port->InputCount() > 0 ? port->In(0).IsLinked() : port->Out(0).IsLinked();
        if (wanted(port->Outside()))
            outsides.push_back(isLinked ? &port->Outside() : nullptr);
    }
    return outsides;
}

using Ends = std::pair<CInstOutput*, CInstInput*>;

std::vector<Ends> WantedLinks(CInstCustom& root, CInstCustom& rack)
{
    std::vector<Ends> wanted;
    const auto feed = [&](Kind kind, const std::vector<CInstInput*>& entrances) {
        CInst* device = rack.FindChildByKind(kind);
        for (size_t channel = 0; device && channel < entrances.size(); ++channel)
            wanted.emplace_back(device->GetOutput(kind == Kind::MidiIn ? 0 : channel), entrances[channel]);
    };
    const auto tap = [&](Kind kind, const std::vector<CInstOutput*>& exits) {
        CInst* device = rack.FindChildByKind(kind);
        for (size_t channel = 0; device && channel < exits.size(); ++channel)
            wanted.emplace_back(exits[channel], device->GetInput(kind == Kind::MidiOut ? 0 : channel));
    };
    std::vector<CInstOutput*> sound = Outsides(root.OutPorts(), IsAudio);
    if (sound.size() == 1)
        sound.push_back(sound[0]); // for both ears
    feed(Kind::MidiIn, Outsides(root.InPorts(), IsMidi));
    feed(Kind::AsioIn, Outsides(root.InPorts(), IsAudio));
    tap(Kind::MidiOut, Outsides(root.OutPorts(), IsMidi));
    tap(Kind::AsioOut, sound);
    tap(Kind::DirectSoundOut, sound);
    std::erase_if(wanted, [](const Ends& ends) { return !ends.first || !ends.second; });
    return wanted;
}

} // namespace

bool HasAudioOutput(CSynth& synth)
{
    return !OutputsByPreference(synth.Root()).empty();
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

bool SelectFirstAudioDevice(CSynth& synth)
{
    return SelectFirstAmong(synth.Root());
}

void TakeDevices(CSynth& synth)
{
    SetDirectSoundSynth(&synth.Service<SynthAudio>());
    SetAsioSynth(&synth.Service<SynthAudio>());
    ReopenMidiDevices(&synth.Service<SynthMidi>());
}

// The editor's own

HiddenDevices::HiddenDevices(CSynth& synth)
    : m_rack(std::make_unique<CInstCustom>(Placement{synth, nullptr, *GetSymbol(Kind::Module), {}}))
{
    m_rack->SetLive(true);
}

HiddenDevices::~HiddenDevices()
{
    m_links.clear();
    while (!m_rack->Insts().empty())
        m_rack->Contents().DeleteInst(*m_rack->Insts().back());
}

/// Answers whether a device came or went.
bool HiddenDevices::Stock()
{
    CInstCustom& root = m_rack->GetSynth().Root();
    const auto lacks = [&](Kind kind) { return !root.FindInstByKind(kind); };
    const bool lacksOutput = !HasAudioOutput(root.GetSynth());
    const std::pair<Kind, bool> wishes[] = {
        {Kind::MidiIn, lacks(Kind::MidiIn)},
        {Kind::MidiOut, lacks(Kind::MidiOut)},
        {Kind::AsioOut, lacksOutput},
        {Kind::DirectSoundOut, lacksOutput},
        {Kind::AsioIn, lacks(Kind::AsioIn) && !Entrances(root, IsAudio).empty()},
    };
    bool changed = false;
    for (const auto& [kind, wanted] : wishes) {
        CInst* device = m_rack->FindChildByKind(kind);
        if (wanted == (device != nullptr))
            continue;
        changed = true;
        if (device)
            m_rack->Contents().DeleteInst(*device);
        else if (auto* added = static_cast<DeviceSelector*>(m_rack->AddInst(kind, {})); kind == Kind::MidiIn)
            added->SelectAt(CInstXMidiIn::kPcKeyboardOption, DeviceSelector::Notify::Yes);
        m_hasStarted &= kind != Kind::AsioOut && kind != Kind::AsioIn;
    }
    return changed;
}

bool HiddenDevices::FollowPorts()
{
    CInstCustom& root = m_rack->GetSynth().Root();
    bool changed = Stock();

    // A device's connectors come and go with their links, so the wish is worked out anew after each step.
    const auto endsOf = [](const auto& link) {
        return link->IsAttached() ? Ends{&link->Start(), &link->End()} : Ends{};
    };
    for (size_t i = m_links.size(); i-- > 0;) {
        if (std::ranges::count(WantedLinks(root, *m_rack), endsOf(m_links[i])) == 0) {
            m_links[i]->Disconnect();
            m_links.erase(m_links.begin() + i);
            changed = true;
        }
    }
    for (size_t i = 0; i < WantedLinks(root, *m_rack).size(); ++i) {
        if (const Ends ends = WantedLinks(root, *m_rack)[i]; std::ranges::count(m_links, ends, endsOf) == 0) {
            m_links.emplace_back(std::make_unique<CLink>(*ends.first, *ends.second))->NotifyEnds();
            changed = true;
        }
    }

    m_isNeeded =
        std::ranges::any_of(m_links, [](const auto& link) { return link->IsAttached() && IsAudio(link->End()); });
    if (m_isNeeded && !std::exchange(m_hasStarted, true))
        SelectFirstAmong(*m_rack);
    return changed;
}

void HiddenDevices::ChooseAs(const HiddenDevices& other)
{
    auto* mine = static_cast<DeviceSelector*>(m_rack->FindChildByKind(Kind::MidiIn));
    const auto* theirs = static_cast<DeviceSelector*>(other.m_rack->FindChildByKind(Kind::MidiIn));
    for (int option = 0; mine && theirs && option < mine->GetOptionCount(); ++option)
        if (mine->IsOptionSelected(option) != theirs->IsOptionSelected(option))
            mine->ToggleOption(option);
}

void HiddenDevices::TogglePcKeyboard()
{
    if (CInst* input = m_rack->FindChildByKind(Kind::MidiIn))
        static_cast<DeviceSelector*>(input)->ToggleOption(CInstXMidiIn::kPcKeyboardOption);
    else
        m_rack->GetSynth().Service<SynthMidi>().ToggleFirstMidiInDevice();
}
