#pragma once

#include "engine/devices/midi/midi_selector.h"

/// MIDI Out: sends every message to each of the ticked MIDI outputs.
class CInstXMidiOut : public MidiSelector {
public:
    explicit CInstXMidiOut(const Placement& placement, Mode mode = Mode::Multiple);

    void L2R_Midi(int id, const MidiMessage& message, int in) override;

    void FillOptions() override;
    bool IsOptionBlocked(int option) override;

private:
    enum class Trial { NotYet, Opened, Failed };

    /// Finds out once, by trying.
    bool CanBeOpened(int option);
    bool Holds(int deviceId) const override;
    bool Claim(int deviceId) override;
    void Release(int deviceId) override;

    std::map<int, Trial> m_trials; ///< by option
};
