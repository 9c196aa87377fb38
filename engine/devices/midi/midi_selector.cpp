#include "engine/devices/midi/midi_selector.h"

#include "engine/devices/midi/synth_midi.h"
#include "model/synth.h"

SynthMidi& MidiSelector::Midi() const
{
    return GetSynth().Service<SynthMidi>();
}

void MidiSelector::SelectAt(int option, Notify)
{
    if (!IsOption(option))
        return;
    if (!MayUseDevices() || (!IsOptionBlocked(option) && Claim(option)))
        Select(option);
}

void MidiSelector::Deselect(int option)
{
    DeviceSelector::Deselect(option);
    Release(option);
}

void MidiSelector::UseSelectedDevices()
{
    for (const int option : SelectedOptions()) {
        if (IsOptionBlocked(option) || !Claim(option))
            Deselect(option);
    }
}

void MidiSelector::Unregister()
{
    for (const int option : SelectedOptions())
        Release(option);
}
