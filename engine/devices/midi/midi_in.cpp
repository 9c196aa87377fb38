#include "engine/devices/midi/midi_in.h"

#include "engine/devices/midi/synth_midi.h"
#include "model/host.h"
#include "model/messages/midi_message.h"
#include "model/synth.h"

CInstXMidiIn::CInstXMidiIn(const Placement& placement, Mode mode)
    : MidiSelector(placement, mode, {}, mode == Mode::Multiple ? MidiInTickList() : MidiInDeviceList())
{
}

void CInstXMidiIn::SendMidi(int deviceId, const MidiMessage& message)
{
    m_heldKeys[deviceId].Follow(message);
    Out(0).Midi(NewTriggerId(), message);
}

bool CInstXMidiIn::IsOptionBlocked(int option)
{
    const int device = DeviceOf(option);
    if (device == SynthMidi::kPcKeyboard && IsPluginMode()) // the host's notes come through XMIDI In alone
        return true;
    return Midi().Inputs().IsHeldByAnother(device, *this) || Midi().ExternalInputs().Of(device);
}

bool CInstXMidiIn::Holds(int deviceId) const
{
    return Midi().Inputs().Holds(deviceId, *this);
}

bool CInstXMidiIn::Claim(int deviceId)
{
    if (deviceId != SynthMidi::kPcKeyboard && !OpenMidiInDevice(Midi(), deviceId))
        return false;
    CInstXMidiIn* const former = Midi().Inputs().Of(deviceId);
    Midi().Inputs().Claim(deviceId, *this);
    if (former && former != Midi().Inputs().Of(deviceId))
        former->EndNotes(deviceId);
    return true;
}

void CInstXMidiIn::Release(int deviceId)
{
    Midi().Inputs().Release(deviceId, *this);
    EndNotes(deviceId);
}

void CInstXMidiIn::EndNotes(int deviceId)
{
    for (const MidiMessage& release : m_heldKeys[deviceId].TakeReleases())
        Out(0).Midi(NewTriggerId(), release);
}

void CInstMidiExtIn::Register()
{
    GetSynth().Service<SynthMidi>().ExternalInputs().Claim(SynthMidi::kPcKeyboard, *this);
}

void CInstMidiExtIn::Unregister()
{
    GetSynth().Service<SynthMidi>().ExternalInputs().Release(SynthMidi::kPcKeyboard, *this);
}
