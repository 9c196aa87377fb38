#include "engine/devices/audio/direct_sound_out.h"

#include "engine/devices/audio/sample_conversion.h"
#include "engine/devices/audio/synth_audio.h"
#include "engine/streams/stream_engine.h"

CInstDirectSoundOut::CInstDirectSoundOut(const Placement& placement)
    : AudioSelector(placement, DeviceKind::Pcm), m_engine(StreamsOf(placement.synth))
{
    CInstDirectSoundOut::FillOptions();
    for (int channel = 0; channel < kDirectSoundChannels; ++channel)
        AddInput(std::make_unique<CInstInput>(*this, Pin{ConnectorType::Mono, 0, RowCentre(channel)}));
}

void CInstDirectSoundOut::FillOptions()
{
    SetOptions(GetDirectSoundDeviceNames());
}

void CInstDirectSoundOut::UseSelectedDevices()
{
    Audio().Seat(*this);
    if (HasDevice())
        Audio().StartDirectSound();
}

void CInstDirectSoundOut::StopDevice()
{
    Audio().StopDirectSound(SynthAudio::Selection::Keep);
}

void CInstDirectSoundOut::Unregister()
{
    AudioSelector::Unregister();
    Audio().Unseat(*this);
}

void CInstDirectSoundOut::Refresh()
{
    AudioSelector::Refresh();
    m_sound.ReLinkAll(NewTriggerId());
}

void CInstDirectSoundOut::Render(std::span<int16_t> interleaved)
{
    std::array<float, kDirectSoundFrames> left, right;
    const std::array channels{left.data(), right.data()};
    const int total = interleaved.size() / kDirectSoundChannels;
    for (int first = 0; first < total; first += kDirectSoundFrames) {
        const int frames = std::min(total - first, kDirectSoundFrames);
        m_engine.Render(channels, frames);
        InterleaveToInt16(std::span(left).first(frames), right, &interleaved[first * kDirectSoundChannels]);
    }
}
