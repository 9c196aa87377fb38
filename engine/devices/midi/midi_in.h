#pragma once

#include "engine/devices/midi/held_keys.h"
#include "engine/devices/midi/midi_selector.h"

#include <map>

/// MIDI In: sends on what the ticked sources play. They are the computer's keyboard, then the MIDI inputs.
class CInstXMidiIn : public MidiSelector {
public:
    static constexpr int kPcKeyboardOption = 0;
    static constexpr int OptionOf(int deviceId) { return deviceId + 1; }

    explicit CInstXMidiIn(const Placement& placement, Mode mode = Mode::Multiple);

    void SendMidi(int deviceId, const MidiMessage& message);

    void FillOptions() override;
    bool IsOptionBlocked(int option) override;

private:
    static constexpr int DeviceOf(int option) { return option - 1; }

    bool Claim(int option) override;
    /// Lets go of the source's keys, since their note-offs won't be heard.
    void Release(int option) override;

    std::map<int, HeldKeys> m_heldKeys; ///< by device
};

/// XMIDI In: the notes of the computer's keyboard, without a choice.
class CInstMidiExtIn final : public CInst {
public:
    using CInst::CInst;

    void SendMidi(int id, const MidiMessage& message) { Out(0).Midi(id, message); }

    void Register() override;
    void Unregister() override;
};
