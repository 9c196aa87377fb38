#include "engine/devices/midi/midi_in.h"

#include "engine/devices/midi/synth_midi.h"
#include "model/messages/midi_message.h"
#include "model/synth.h"

static_assert(CInstXMidiIn::OptionOf(SynthMidi::kPcKeyboard) == CInstXMidiIn::kPcKeyboardOption);

CInstXMidiIn::CInstXMidiIn(const Placement& placement, Mode mode) : MidiSelector(placement, mode, {})
{
    CInstXMidiIn::FillOptions();
}

void CInstXMidiIn::SendMidi(int deviceId, const MidiMessage& message)
{
    m_heldKeys[deviceId].Follow(message);
    Out(0).Midi(NewTriggerId(), message);
}

void CInstXMidiIn::FillOptions()
{
    StringArray names = GetMidiInDeviceNames();
    names.insert(names.begin(), "PC Keyboard");
    SetOptions(std::move(names));
}

bool CInstXMidiIn::IsOptionBlocked(int option)
{
    const int device = DeviceOf(option);
    return Midi().Inputs().IsHeldByAnother(device, *this) || Midi().ExternalInputs().Of(device);
}

bool CInstXMidiIn::Claim(int option)
{
    if (option != kPcKeyboardOption && !OpenMidiInDevice(Midi(), DeviceOf(option)))
        return false;
    Midi().Inputs().Claim(DeviceOf(option), *this);
    return true;
}

void CInstXMidiIn::Release(int option)
{
    Midi().Inputs().Release(DeviceOf(option), *this);
    for (const MidiMessage& ending : m_heldKeys[DeviceOf(option)].TakeEndings())
        Out(0).Midi(NewTriggerId(), ending);
}

void CInstMidiExtIn::Register()
{
    GetSynth().Service<SynthMidi>().ExternalInputs().Claim(SynthMidi::kPcKeyboard, *this);
}

void CInstMidiExtIn::Unregister()
{
    GetSynth().Service<SynthMidi>().ExternalInputs().Release(SynthMidi::kPcKeyboard, *this);
}
