#pragma once

#include "engine/devices/midi/midi_selector.h"
#include "platform/bytes.h"

/// MIDI In: sends on what the ticked sources play. They are the computer's keyboard, then the MIDI inputs.
class CInstXMidiIn : public MidiSelector {
public:
    static constexpr int kPcKeyboardOption = 0;
    static constexpr int OptionOf(int deviceId) { return deviceId + 1; }

    explicit CInstXMidiIn(const Placement& placement, Mode mode = Mode::Multiple);

    void SendMidi(const MidiMessage& message) { Out(0).Midi(NewTriggerId(), message); }
    void SendSysEx(ByteSpan sysEx);

    void FillOptions() override;
    bool IsOptionBlocked(int option) override;

private:
    static constexpr int DeviceOf(int option) { return option - 1; }

    bool Claim(int option) override;
    void Release(int option) override;
};

/// XMIDI In: the notes of the computer's keyboard, without a choice.
class CInstMidiExtIn final : public CInst {
public:
    using CInst::CInst;

    void SendMidi(int id, const MidiMessage& message) { Out(0).Midi(id, message); }

    void Register() override;
    void Unregister() override;
};
