#include "engine/devices/midi/midi_selector.h"

#include "engine/devices/midi/synth_midi.h"
#include "model/synth.h"

MidiSelector::MidiSelector(const Placement& placement, Mode mode, const Look& look, MidiDeviceList& list)
    : DeviceSelector(placement, mode, look), m_list(list)
{
    MidiSelector::FillOptions();
}

SynthMidi& MidiSelector::Midi() const
{
    return GetSynth().Service<SynthMidi>();
}

bool MidiSelector::TryToClaim(int option)
{
    const bool claimed = !IsOptionBlocked(option) && Claim(DeviceOf(option));
    m_list.SetFlag(option, claimed);
    return claimed;
}

void MidiSelector::SelectAt(int option, Notify)
{
    if (!MayUseDevices() || (IsThere(option) && TryToClaim(option)))
        Select(option);
    GetSynth().QueueAfterLoad(*this); // what an undo has selected is claimed then
}

void MidiSelector::Deselect(int option)
{
    DeviceSelector::Deselect(option);
    Release(DeviceOf(option));
}

void MidiSelector::UseSelectedDevices()
{
    for (const int option : SelectedOptions()) {
        if (!IsThere(option))
            Release(DeviceOf(option));
        else if (!Holds(DeviceOf(option)) && !TryToClaim(option))
            Deselect(option);
    }
}

void MidiSelector::FollowDevices()
{
    DeviceSelector::FollowDevices();
    if (MayUseDevices())
        UseSelectedDevices();
}

void MidiSelector::Unregister()
{
    DeviceSelector::Unregister();
    for (const int option : SelectedOptions())
        Release(DeviceOf(option));
}
