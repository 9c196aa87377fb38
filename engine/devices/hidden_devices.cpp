#include "engine/devices/hidden_devices.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "engine/devices/audio/audio_selector.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/devices/devices.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/synth_midi.h"
#include "engine/streams/sound_output.h"
#include "engine/streams/stream_engine.h"
#include "model/module/module.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wiring/link.h"

namespace {

using enum SynthAudio::LastOutput;

/// What the user has chosen there stays chosen in the next schematic.
HiddenDevices* g_latest = nullptr;

bool IsLinked(const CInst& device)
{
    return std::ranges::any_of(device.Inputs(), &Connector::IsLinked) ||
           std::ranges::any_of(device.Outputs(), &Connector::IsLinked);
}

} // namespace

HiddenDevices::HiddenDevices(CSynth& synth)
    : m_rack(std::make_unique<CInstCustom>(Placement{synth, nullptr, *GetSymbol(Kind::Module), {}})),
      m_midiIn(Make(Kind::MidiIn, "Module Inputs")), m_midiOut(Make(Kind::MidiOut, "Module Outputs")),
      m_asioIn(Make(Kind::AsioIn)), m_asioOut(Make(Kind::AsioOut)), m_directSoundOut(Make(Kind::DirectSoundOut))
{
    m_midiIn.Select(CInstXMidiIn::kPcKeyboardOption);
    if (HiddenDevices* former = std::exchange(g_latest, this))
        ChooseAs(*former);
    m_rack->SetLive(true);
    synth.Service<DeviceFollowers>().Add(*this);
}

HiddenDevices::~HiddenDevices()
{
    if (g_latest == this)
        g_latest = nullptr;
    m_rack->GetSynth().Service<DeviceFollowers>().Remove(*this);
    m_links.clear();
    while (!m_rack->Insts().empty())
        m_rack->Contents().DeleteInst(*m_rack->Insts().back());
}

/// The label tells it from the schematic's own in a menu.
DeviceSelector& HiddenDevices::Make(Kind kind, std::string label) const
{
    CInst& device = *m_rack->AddInst(kind, {});
    device.SetLabel(std::move(label));
    m_rack->Contents().RemoveInst(device);
    return static_cast<DeviceSelector&>(device);
}

bool HiddenDevices::IsNeeded() const
{
    return IsLinked(m_asioOut);
}

bool HiddenDevices::FollowPorts()
{
    CSynth& synth = m_rack->GetSynth();
    m_playsSound = !HasAudioOutput(synth);
    bool changed = Relink();
    const auto stock = [&](bool wanted) {
        for (DeviceSelector* device : {&m_midiIn, &m_midiOut, &m_asioIn, &m_asioOut, &m_directSoundOut}) {
            if (IsWanted(*device) != wanted || device->IsLive() == wanted)
                continue;
            changed = true;
            if (wanted)
                m_rack->Contents().RestoreInst(*device, 0);
            else
                m_rack->Contents().RemoveInst(*device);
        }
    };
    // No compile before the next output is chosen: one for an output without links would end the voices.
    StreamsOf(synth).BetweenCompiles([&] {
        stock(true);
        MoveSound();
        stock(false);
    });
    return changed;
}

/// One without links is still there to be ticked, unless the schematic has its own.
bool HiddenDevices::IsWanted(const DeviceSelector& device) const
{
    switch (device.GetKind()) {
    case Kind::AsioOut:
    case Kind::DirectSoundOut: return m_playsSound;
    case Kind::AsioIn: return IsLinked(device);
    default: return IsLinked(device) || !m_rack->GetSynth().Root().FindInstByKind(device.GetKind());
    }
}

/// A port that isn't linked within gets none: it must stay free to forget its type.
std::vector<HiddenDevices::Ends> HiddenDevices::WantedLinks() const
{
    const CInstCustom& root = m_rack->GetSynth().Root();
    std::vector<Ends> wanted;
    const auto feed = [&](DeviceSelector& device, bool (*type)(const Connector&)) {
        for (const auto& [channel, port] : ChannelsOf(root.InPorts(), type))
            if (port->Out(0).IsLinked())
                wanted.emplace_back(device.GetOutput(channel), &port->Outside());
    };
    const auto tap = [&](DeviceSelector& device, bool (*type)(const Connector&)) {
        for (const auto& [channel, port] : ChannelsOf(root.OutPorts(), type))
            if (port->In(0).IsLinked())
                wanted.emplace_back(&port->Outside(), device.GetInput(channel));
    };
    feed(m_midiIn, IsMidi);
    tap(m_midiOut, IsMidi);
    feed(m_asioIn, IsAudio);
    if (m_playsSound) {
        tap(m_asioOut, IsAudio);
        tap(m_directSoundOut, IsAudio);
    }
    std::erase_if(wanted, [](const Ends& ends) { return !ends.first || !ends.second; });
    return wanted;
}

/// Each link that comes or goes may change which connectors the devices have, and so what is wanted next.
bool HiddenDevices::Relink()
{
    const auto endsOf = [](const auto& link) {
        return link->IsAttached() ? Ends{&link->Start(), &link->End()} : Ends{};
    };
    bool changed = false;
    for (size_t i = m_links.size(); i-- > 0;) {
        if (std::ranges::count(WantedLinks(), endsOf(m_links[i])) == 0) {
            m_links[i]->Disconnect();
            m_links.erase(m_links.begin() + i);
            changed = true;
        }
    }
    for (size_t i = 0; i < WantedLinks().size(); ++i) {
        if (const Ends ends = WantedLinks()[i]; std::ranges::count(m_links, ends, endsOf) == 0) {
            m_links.emplace_back(std::make_unique<CLink>(*ends.first, *ends.second))->NotifyEnds();
            changed = true;
        }
    }
    return changed;
}

/// The first sound starts the first device. An output that has lost its links hands over to one with links. Once it has
/// gone, or an undo has deselected it, the next takes over even without; if it has been turned off before, only a
/// hidden one does, with links.
void HiddenDevices::MoveSound()
{
    CSynth& synth = m_rack->GetSynth();
    SynthAudio& audio = synth.Service<SynthAudio>();
    DeviceSelector& next = m_playsSound ? *m_lastHiddenOutput : *AudioOutputsOf(synth.Root()).front();
    const SoundOutput* const playing = StreamsOf(synth).GetRunningOutput();
    const CInst* const output = playing ? &playing->GetOwner() : audio.GetSelectedOutput();
    const bool isLost =
        output ? !HasSoundToPlay(output) : audio.lastOutput == Gone || (audio.lastOutput == Schematic && IsNeeded());

    if (isLost && (HasSoundToPlay(&next) || !audio.GetSelectedOutput())) {
        // Also if its device is busy or away.
        audio.lastOutput = !m_playsSound ? Schematic : m_lastDevice < 0 ? None : Hidden;
        const int device = next.GetKind() == m_lastHiddenOutput->GetKind() ? std::max(m_lastDevice, 0) : 0;
        next.SelectAt(next.GetSelectionCount() > 0 ? next.GetSelection() : device, DeviceSelector::Notify::No);
    }
    if (IsNeeded() && audio.lastOutput == None && !std::exchange(m_hasTried, true))
        SelectFirstAudioDevice(*m_rack);
}

void HiddenDevices::TryAgain()
{
    SynthAudio& audio = m_rack->GetSynth().Service<SynthAudio>();
    if (IsNeeded() && audio.lastOutput == None)
        audio.TryQuietly([this] { SelectFirstAudioDevice(*m_rack); });
}

void HiddenDevices::FollowDriver()
{
    for (DeviceSelector* output : {&m_asioOut, &m_directSoundOut})
        if (output->IsLive() && output->GetSelectionCount() > 0)
            std::tie(m_lastHiddenOutput, m_lastDevice) = std::pair(output, output->GetSelection());
}

void HiddenDevices::ChooseAs(HiddenDevices& other)
{
    const auto follow = [](DeviceSelector& mine, const DeviceSelector& theirs) {
        for (int option = 0; option < mine.GetOptionCount(); ++option)
            if (mine.IsOptionSelected(option) != theirs.IsOptionSelected(option))
                mine.ToggleOption(option);
    };
    follow(m_midiIn, other.m_midiIn);
    follow(m_midiOut, other.m_midiOut);

    other.FollowDriver();
    m_lastHiddenOutput = other.m_lastHiddenOutput == &other.m_asioOut ? &m_asioOut : &m_directSoundOut;
    m_lastDevice = other.m_lastDevice;
    SynthAudio& mine = m_rack->GetSynth().Service<SynthAudio>();
    const SynthAudio& theirs = other.m_rack->GetSynth().Service<SynthAudio>();
    if (mine.GetSelectedOutput()) // the file's own
        return;
    if (theirs.GetSelectedOutput())
        m_lastHiddenOutput->Select(m_lastDevice);
    else if (theirs.lastOutput != None)
        mine.lastOutput = Hidden; // what was turned off stays off
}

void HiddenDevices::TogglePcKeyboard()
{
    SynthMidi& midi = m_rack->GetSynth().Service<SynthMidi>();
    if (m_midiIn.IsLive() && !midi.Inputs().Of(SynthMidi::kPcKeyboard))
        m_midiIn.ToggleOption(CInstXMidiIn::kPcKeyboardOption);
    else
        midi.ToggleFirstMidiInDevice();
}

bool IsHidden(const CInst& device)
{
    return !device.GetParent()->GetParent() && device.GetParent() != &device.GetSynth().Root();
}
