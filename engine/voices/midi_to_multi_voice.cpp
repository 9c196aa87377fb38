#include "engine/voices/midi_to_multi_voice.h"

#include "engine/voices/layers.h"

#include <algorithm>

void CInstMidiToMultiVoice::L2R_Trigger(int id, int in)
{
    if (in < kSharedInputCount)
        return;
    const IntArray* bounds = In(in).GetIntArray(id);
    m_bounds[in - kSharedInputCount] = bounds ? *bounds : IntArray();
}

void CInstMidiToMultiVoice::Refresh()
{
    const int id = NewTriggerId();
    for (int in = kSharedInputCount; in < InputCount(); ++in)
        L2R_Trigger(id, in);
}

void CInstMidiToMultiVoice::NoteOn(Note note)
{
    const bool isLayered = !std::ranges::all_of(m_bounds, &IntArray::empty);
    const std::vector<int> layers = isLayered ? MatchLayers(m_bounds, note.key, note.velocity) : std::vector{0};
    if (!StealsOnlyFrom(note.key, layers.size()))
        Fade(note.key);
    for (const int layer : layers)
        Play({note.key, note.velocity, layer});
}
