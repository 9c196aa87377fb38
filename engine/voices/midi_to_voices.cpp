#include "engine/voices/midi_to_voices.h"

void CInstMidiToVoices::NoteOn(Note note)
{
    if (const std::vector<int> same = FindVoicesByNote(note.key); !same.empty() && !IsOn(kNewVoice))
        return Retrigger(same.front(), note);
    if (!StealsOnlyFrom(note.key, 1))
        Fade(note.key);
    Play(note);
}

/// A key may have been struck several times under the pedal, and may be down now: each note-off ends one voice.
void CInstMidiToVoices::SustainNoteOff(Note note)
{
    const std::vector<int> active = FindActiveVoicesByNote(note.key);
    if (active.size() <= 1)
        LiftKey(note.key);
    if (!active.empty())
        LetGo(active.front(), note.velocity);
}
