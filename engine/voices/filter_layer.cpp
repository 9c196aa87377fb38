#include "engine/voices/filter_layer.h"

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
    voice.value = FindTag(voice.hostPitch.value_or(voice.note & UINT8_MAX), voice.velocity & UINT8_MAX);
    return voice;
}

int CInstVoiceFilterLayer::FindTag(float key, float velocity) const
{
    constexpr int kNoLayer = -1;
    size_t layerCount = 0;
    for (int in = kLowKeys; in <= kHighVelocities; ++in)
        layerCount = std::max(layerCount, m_arrays[in].size());

    for (size_t layer = 0; layer < layerCount; ++layer) {
        const auto has = [&](Input in) { return layer < m_arrays[in].size(); }; // a short array sets no limit
        const auto isWithin = [&](float value, Input low, Input high) {
            return (!has(low) || m_arrays[low][layer] <= value) && (!has(high) || value <= m_arrays[high][layer]);
        };
        if (isWithin(key, kLowKeys, kHighKeys) && isWithin(velocity, kLowVelocities, kHighVelocities))
            return has(kTags) ? m_arrays[kTags][layer] : layer;
    }
    return kNoLayer;
}
