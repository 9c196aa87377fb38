/// MIDI devices for a schematic that makes its own menus: their lists, and a choice from them by number. And the host.
#pragma once

#include "catalogue/symbol.h"
#include "components/data/triggers/after_load.h"
#include "engine/devices/device_follower.h"
#include "engine/devices/midi/device_lists.h"
#include "engine/devices/midi/midi_in.h"
#include "engine/devices/midi/midi_out.h"
#include "model/host.h"
#include "model/messages/held_keys.h"

template <MidiDeviceList& List()>
class MidiDevices : public SpeaksAfterLoad, DeviceFollower {
public:
    using SpeaksAfterLoad::SpeaksAfterLoad;

private:
    void Register() override
    {
        SpeaksAfterLoad::Register();
        GetSynth().template Service<DeviceFollowers>().Add(*this);
    }
    void Unregister() override
    {
        SpeaksAfterLoad::Unregister();
        GetSynth().template Service<DeviceFollowers>().Remove(*this);
    }
    void FollowDevices() override { Speak(); }

    int R2L_GetInt(int id, int out) override { return List().Names().size(); }
    const StringArray* R2L_GetStringArray(int id, int out) override { return &(m_names = List().Names()); }
    const IntArray* R2L_GetIntArray(int id, int out) override { return &(m_flags = List().Flags()); }

    StringArray m_names;
    IntArray m_flags;
};

/// A MIDI In or MIDI Out in a plain box, with one device: its last input names an entry of the list, and its last two
/// outputs tell which it has, and that it couldn't have one.
template <class Selector>
class MidiDeviceByNumber : public Selector {
public:
    explicit MidiDeviceByNumber(const Placement& placement) : Selector(placement, Selector::Mode::Single) { FitBox(); }

private:
    CInstOutput& Selected() const { return this->Out(this->OutputCount() - 2); }
    CInstOutput& Refused() const { return this->Out(this->OutputCount() - 1); }

    int R2L_GetInt(int id, int out) override { return this->GetSelection(); }

    void L2R_Trigger(int id, int in) override
    {
        if (in != this->InputCount() - 1)
            return;
        const int wanted = this->In(in).GetInt(id);
        if (wanted == this->GetSelection())
            return;
        this->DeselectIfSelected(this->GetSelection());
        this->SelectAt(wanted, Selector::Notify::Yes);
        const bool refused = this->GetSelection() != wanted;
        Selected().SendTrigger(id);
        if (refused)
            Refused().SendTrigger(id);
    }

    void Refresh() override
    {
        Selector::Refresh();
        Selected().SendTrigger(this->NewTriggerId());
    }

    void LoadExtra(ArchiveReader& archive, int version) override
    {
        Selector::LoadExtra(archive, version);
        FitBox();
    }

    /// The list, which isn't drawn, has put the outputs at its own edge.
    void FitBox()
    {
        for (int out = 0; const Pin& pin : this->GetSymbol().GetOutputs())
            this->Out(out++).SetPinOffset({pin.x, pin.y});
    }

    Rect GetRect(float zoom) const override { return CInst::GetRect(zoom); }
    void Draw(Graphics& graphics, float zoom) override { CInst::Draw(graphics, zoom); }
    bool IsSizeable() const override { return false; }
    void SetWidth(Size size) override {}
    bool IsClickArea(PointF at) override { return false; }
    void OnSchematicClick(CMouseMsg& message) override {}
};

// clang-format off
struct CInstMidiInDevices  : MidiDevices<MidiInDeviceList>     { using MidiDevices::MidiDevices; };
struct CInstMidiOutDevices : MidiDevices<MidiOutDeviceList>    { using MidiDevices::MidiDevices; };
struct CInstMidiInSelect   : MidiDeviceByNumber<CInstXMidiIn>  { using MidiDeviceByNumber::MidiDeviceByNumber; };
struct CInstMidiOutSelect  : MidiDeviceByNumber<CInstXMidiOut> { using MidiDeviceByNumber::MidiDeviceByNumber; };
// clang-format on

/// "XMIDI Out": to the host of an exported plug-in, which takes short messages only.
class CInstMidiExtOut : public CInst {
public:
    using CInst::CInst;

private:
    void L2R_Midi(int id, const MidiMessage& message, int in) override
    {
        if (!IsPluginMode() || !message.sysEx.empty())
            return;
        m_heldKeys.Follow(message);
        CurrentHost().SendMidi(message);
    }

    void Unregister() override
    {
        for (const MidiMessage& release : m_heldKeys.TakeReleases())
            CurrentHost().SendMidi(release);
    }

    HeldKeys m_heldKeys;
};
