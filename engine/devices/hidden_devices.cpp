#include "engine/devices/hidden_devices.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wiring/link.h"

namespace {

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
    const auto takesAudio = [](const CInstAllIn* port) { return IsAudio(port->Out(0)); };
    const bool lacksOutput = !HasAudioOutput(root.GetSynth());
    const std::pair<Kind, bool> wishes[] = {
        {Kind::MidiIn, lacks(Kind::MidiIn)},
        {Kind::MidiOut, lacks(Kind::MidiOut)},
        {Kind::AsioOut, lacksOutput},
        {Kind::DirectSoundOut, lacksOutput},
        {Kind::AsioIn, lacks(Kind::AsioIn) && std::ranges::any_of(root.InPorts(), takesAudio)},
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

/// Answers whether a link came or went. Each may change which connectors the devices have, and so what is wanted next.
bool HiddenDevices::Relink()
{
    const auto wanted = [this] { return WantedLinks(m_rack->GetSynth().Root(), *m_rack); };
    const auto endsOf = [](const auto& link) {
        return link->IsAttached() ? Ends{&link->Start(), &link->End()} : Ends{};
    };
    bool changed = false;
    for (size_t i = m_links.size(); i-- > 0;) {
        if (std::ranges::count(wanted(), endsOf(m_links[i])) == 0) {
            m_links[i]->Disconnect();
            m_links.erase(m_links.begin() + i);
            changed = true;
        }
    }
    for (size_t i = 0; i < wanted().size(); ++i) {
        if (const Ends ends = wanted()[i]; std::ranges::count(m_links, ends, endsOf) == 0) {
            m_links.emplace_back(std::make_unique<CLink>(*ends.first, *ends.second))->NotifyEnds();
            changed = true;
        }
    }
    return changed;
}

bool HiddenDevices::FollowPorts()
{
    const bool isRestocked = Stock(), isRelinked = Relink();
    m_isNeeded =
        std::ranges::any_of(m_links, [](const auto& link) { return link->IsAttached() && IsAudio(link->End()); });
    if (m_isNeeded && !m_hasStarted)
        m_hasStarted = SelectFirstAudioDevice(*m_rack);
    return isRestocked || isRelinked;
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
