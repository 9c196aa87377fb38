#include "engine/devices/audio/asio_out.h"

#include "engine/devices/audio/synth_audio.h"
#include "engine/streams/stream_engine.h"
#include "platform/text/text.h"

namespace {

constexpr size_t kCaptureLimit = 95'000;

} // namespace

CInstAsioOut::CInstAsioOut(const Placement& placement) : AsioSelector(placement), m_engine(StreamsOf(placement.synth))
{
    m_capture.reserve(kCaptureLimit);
}

void CInstAsioOut::UseSelectedDevices()
{
    Audio().Seat(*this);
    JoinDriver();
}

void CInstAsioOut::Unregister()
{
    AsioSelector::Unregister();
    Audio().Unseat(*this);
}

void CInstAsioOut::Refresh()
{
    AsioSelector::Refresh();
    m_sound.ReLinkAll(NewTriggerId());
}

void CInstAsioOut::OnControlPanelClosed()
{
    Audio().StopAsio(SynthAudio::Selection::Keep); // the buffer size may be another now
    JoinDriver();
}

std::string CInstAsioOut::R2L_GetString(int, CInstReference*, int)
{
    if (!m_sound.IsRunning())
        return m_sound.Dump();
    return Format("Buffer=%d\r\n", Audio().GetAsioBufferSizes().preferred) + m_sound.Dump();
}

const FloatArray* CInstAsioOut::R2L_GetFloatArray(int, int)
{
    m_captureCopy.reserve(kCaptureLimit);
    const std::scoped_lock lock(GetSynth().EngineLock());
    RestartCaptureAfterCompile();
    m_captureCopy.assign(m_capture.begin(), m_capture.end());
    return m_captureCopy.empty() ? nullptr : &m_captureCopy;
}

// The audio thread

void CInstAsioOut::Process(std::span<float* const> outputs, int first, int frames)
{
    std::array<float*, kMaxAsioChannels> channels;
    std::ranges::transform(outputs, channels.begin(), [&](float* output) { return output + first; });
    m_engine.Render(std::span(channels).first(outputs.size()), frames);
    if (!outputs.empty())
        Capture(std::span(channels[0], frames));
}

void CInstAsioOut::Capture(std::span<const float> samples)
{
    RestartCaptureAfterCompile();
    if (m_capture.size() + samples.size() >= kCaptureLimit)
        return;
    if (!m_capture.empty() || std::ranges::any_of(samples, [](float sample) { return sample != 0; }))
        m_capture.insert(m_capture.end(), samples.begin(), samples.end());
}

void CInstAsioOut::RestartCaptureAfterCompile()
{
    if (std::exchange(m_capturedCompile, m_sound.GetCompileCount()) != m_sound.GetCompileCount())
        m_capture.clear();
}
