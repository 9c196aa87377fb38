#include "engine/voices/midi_to_multi_voice.h"

#include <algorithm>

CInstMidiToMultiVoice::CInstMidiToMultiVoice(const Placement& placement) : NoteAllocator(placement)
{
    QueueAfterLoad();
}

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

std::vector<int> CInstMidiToMultiVoice::MatchLayers(Note note) const
{
    size_t layerCount = 1;
    for (const IntArray& bounds : m_bounds)
        layerCount = std::max(layerCount, bounds.size());

    std::vector<int> layers;
    for (size_t layer = 0; layer < layerCount; ++layer) {
        const auto isBetween = [&](int value, const IntArray& low, const IntArray& high) {
            return (layer >= low.size() || low[layer] <= value) && (layer >= high.size() || value <= high[layer]);
        };
        if (isBetween(note.key, m_bounds[kLowKey], m_bounds[kHighKey]) &&
            isBetween(note.velocity, m_bounds[kLowVelocity], m_bounds[kHighVelocity]))
            layers.push_back(layer);
    }
    return layers;
}

void CInstMidiToMultiVoice::NoteOn(Note note)
{
    const std::vector<int> layers = MatchLayers(note);
    if (!StealsOnlyFrom(note.key, layers.size()))
        Fade(note.key);
    for (const int layer : layers)
        Play({note.key, note.velocity, layer});
}
