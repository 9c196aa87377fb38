#include "engine/voices/filter_layer.h"

#include "engine/voices/layers.h"
#include "model/messages/voice_event.h"

void CInstVoiceFilterLayer::Refresh()
{
    const int id = NewTriggerId();
    for (int in = kLowKeys; in <= kTags; ++in)
        L2R_Trigger(id, in);
}

void CInstVoiceFilterLayer::L2R_Trigger(int id, int in)
{
    if (in == kVoices)
        return;
    const IntArray* array = In(in).GetIntArray(id);
    m_arrays[in] = array ? *array : IntArray();
}

void CInstVoiceFilterLayer::L2R_VoiceNew(int id, const VoiceEvent& voice, int)
{
    Out(0).VoiceNew(id, Tagged(voice));
}

void CInstVoiceFilterLayer::L2R_VoiceAttack(int id, const VoiceEvent& voice, int)
{
    Out(0).VoiceAttack(id, Tagged(voice));
}

void CInstVoiceFilterLayer::L2R_VoiceUpdate(int id, const VoiceEvent& voice, int)
{
    Out(0).VoiceUpdate(id, Tagged(voice));
}

void CInstVoiceFilterLayer::L2R_VoiceRelease(int id, const VoiceEvent& voice, int)
{
    Out(0).VoiceRelease(id, Tagged(voice));
}

VoiceEvent CInstVoiceFilterLayer::Tagged(VoiceEvent voice) const
{
    constexpr int kNoLayer = -1;
    const float key = voice.hostPitch.value_or(voice.note & UINT8_MAX), velocity = voice.velocity & UINT8_MAX;
    const std::vector<int> layers = MatchLayers(std::span(m_arrays).subspan<kLowKeys, 4>(), key, velocity);
    const int layer = layers.empty() ? kNoLayer : layers.front();
    const IntArray& tags = m_arrays[kTags];
    voice.layer = layer >= 0 && layer < std::ssize(tags) ? tags[layer] : layer;
    return voice;
}
