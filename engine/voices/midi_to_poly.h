#pragma once

#include "engine/streams/poly/poly_source.h"
#include "engine/voices/sustain_pedal.h"

/// The simple poly source: every key that is down has a lane, with no limit and no stealing.
class CInstMidiToPoly final : public CInstPolySource {
public:
    using CInstPolySource::CInstPolySource;

    void L2R_Midi(int id, const MidiMessage& message, int in) override;
    void L2R_MidiAllNotesOff(int id, int in) override { ReleaseHeldLanes(); }

private:
    void NoteOn(int note, int velocity);
    void NoteOff(int note);
    /// Among those whose key is down: a note that is dying away may be played again beside itself.
    std::optional<VoiceLane> FindLaneByNote(int note) const;

    SustainPedal m_pedal;
};
