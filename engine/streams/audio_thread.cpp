// All that the stream engine does on the audio thread, in the order of the calls. Nothing here allocates, frees or
// takes a lock. The loop over the samples is asm/entry_stub.S, and the one over the voices is Poly to Mono's code.

#include "asm/entry_stub.h"
#include "engine/streams/stream_engine.h"
#include "engine/streams/stream_program.h"
#include "platform/threads/clock.h"

#include <algorithm>

namespace {

/// A power of two, so that what runs on every nth sample keeps its step.
constexpr int32_t kCounterWrap = 1 << 30;

/// Halfway from an envelope's release to its last stage.
constexpr float kEnded = 4.5f;

} // namespace

void StreamEngine::Render(std::span<float* const> channels, int frames) noexcept
{
    const Clock::time_point start = Clock::now();
    if (!RenderSamples(channels, frames))
        return;
    EndBuffer();

    const float bufferSeconds = frames / m_synth.GetSampleRate();
    m_cpuLoad.CountBuffer(100 * SecondsSince(start) / bufferSeconds, bufferSeconds);
}

bool StreamEngine::RenderSamples(std::span<float* const> channels, int frames) noexcept
{
    if (!m_program || IsSuspended() || frames <= 0) {
        for (float* channel : channels)
            std::fill_n(channel, frames, 0.0f);
        return false;
    }
    std::array<float*, StreamProgram::kMaxChannels> slices;
    for (int first = 0; first < frames; first += BufferTask::kMostFrames) {
        const int count = std::min(frames - first, BufferTask::kMostFrames);
        for (BufferTask* task : m_program->BufferTasks())
            task->ProcessBuffer(count);
        std::ranges::transform(channels, slices.begin(), [first](float* channel) { return channel + first; });
        m_program->Run(std::span(slices).first(channels.size()), count);
    }
    return true;
}

void StreamProgram::Run(std::span<float* const> channels, int frames) noexcept
{
    const LowPtr<uint8_t> block = m_process.Block().Address();

    std::array<SampleTap, kMaxChannels> taps;
    size_t tapCount = 0;
    for (size_t channel = 0; channel < channels.size(); ++channel) {
        const int32_t offset =
            channel < m_code.channelOffsets.size() ? m_code.channelOffsets[channel] : kUnlinkedOffset;
        if (offset == kUnlinkedOffset)
            std::fill_n(channels[channel], frames, 0.0f);
        else
            taps[tapCount++] = {(block + offset).As<float>().Get(), channels[channel]};
    }

    const int32_t first = GetSampleCount();
    RunSamples(m_code.mono->SampleFunction(), block, first, frames, std::span(taps).first(tapCount));

    const int32_t next = first + frames;
    m_sampleCount.store(next > kCounterWrap ? next - kCounterWrap : next, std::memory_order_relaxed);
}

// After the buffer: which voices have ended?

void StreamEngine::EndBuffer() noexcept
{
    if (m_program && m_program->UpdateLanes() && !m_lanesToFree.exchange(true))
        m_voiceEnded.Ring();
}

bool StreamProgram::UpdateLanes() noexcept
{
    bool anyFinished = false;
    for (const PolyPart& part : m_polyParts)
        anyFinished |= part.bank->UpdateLanes();
    return anyFinished;
}

bool VoiceBank::UpdateLanes() noexcept
{
    bool anyFinished = false;
    for (const auto& process : m_processes)
        anyFinished |= process->UpdateLanes();
    return anyFinished;
}

bool CSoundProcess::UpdateLanes() noexcept
{
    bool anyFinished = false;
    for (int lane = 0; lane < kLaneCount; ++lane) {
        if (m_lanes[lane].free || m_lanes[lane].finished || !HasEnded(lane))
            continue;
        m_block.Set(kLaneMaskOffset, lane, 0);
        m_block.Set(kTriggerCounterOffset, lane, 0.0f);
        m_lanes[lane].finished = anyFinished = true;
    }
    return anyFinished;
}

bool CSoundProcess::HasEnded(int lane) const noexcept
{
    const bool gate = m_lanes[lane].gate;
    bool isHeld = false;
    for (const CReleaseAddress& envelope : m_lanes[lane].envelopes) {
        if (!envelope.holdsLane)
            continue;
        if (m_block.Get<float>(envelope.stageOffset, lane) < kEnded || (envelope.holdsWhileGate && gate))
            return false;
        isHeld = true;
    }
    return isHeld || !gate;
}
