#pragma once

#include "engine/devices/midi/midi_selector.h"

/// MIDI In: sends on what the ticked sources play. They are the computer's keyboard, then the MIDI inputs.
class CInstXMidiIn : public MidiSelector {
public:
    static constexpr int kPcKeyboardOption = 0;
    static int OptionOf(int deviceId) { return MidiInDeviceList().EntryOf(deviceId); }

    explicit CInstXMidiIn(const Placement& placement, Mode mode = Mode::Multiple);

    void SendMidi(int deviceId, const MidiMessage& message);

    bool IsOptionBlocked(int option) override;

private:
    bool Holds(int deviceId) const override;
    bool Claim(int deviceId) override;
    void Release(int deviceId) override;
    void EndNotes(int deviceId);
};

/// XMIDI In: the notes of the computer's keyboard, without a choice.
class CInstMidiExtIn final : public CInst {
public:
    using CInst::CInst;

    void SendMidi(int id, const MidiMessage& message) { Out(0).Midi(id, message); }

    void Register() override;
    void Unregister() override;
};
