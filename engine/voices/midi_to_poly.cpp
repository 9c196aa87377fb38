#include "engine/voices/midi_to_poly.h"

#include "model/messages/midi_message.h"

void CInstMidiToPoly::L2R_Midi(int, const MidiMessage& message, int)
{
    const int note = message.data1, velocity = message.data2;
    if (message.IsNoteOn()) {
        if (!m_pedal.Take(note).empty())
            NoteOff(note);
        NoteOn(note, velocity);
    } else if (message.IsNote()) {
        if (!m_pedal.Defer({note, velocity}))
            NoteOff(note);
    } else if (message.IsSustain()) {
        for (const SustainPedal::NoteOff& due : m_pedal.Move(message.data2))
            NoteOff(due.note);
    }
}

void CInstMidiToPoly::NoteOn(int note, int velocity)
{
    if (GetBank() && !FindLaneByNote(note))
        GetBank()->StartVoice({.note = note, .velocity = velocity});
}

void CInstMidiToPoly::NoteOff(int note)
{
    if (const std::optional<VoiceLane> lane = FindLaneByNote(note))
        GetBank()->ReleaseVoice(*lane);
}

std::optional<VoiceLane> CInstMidiToPoly::FindLaneByNote(int note) const
{
    for (const VoiceLane held : HeldLanes())
        if (held.GetVoice().note == note)
            return held;
    return std::nullopt;
}
