#include "engine/stream_program.h"

#include "asm/entry_stub.h"
#include "model/inst.h"

#include <algorithm>

namespace {

/// A multiple of 512, so that what runs on every nth sample keeps its step.
constexpr int32_t kCounterWrap = 1'000'000'000;

} // namespace

// ---- The audio thread: no allocation, no lock, no call into a component ---------------------------------------------

void StreamProgram::Run(std::span<float* const> channels, int frames) noexcept
{
    uint8_t* const block = m_process.Block().Data();

    std::array<SampleTap, kMaxChannels> taps;
    size_t tapCount = 0;
    for (size_t channel = 0; channel < channels.size(); ++channel) {
        const int32_t offset =
            channel < m_code.channelOffsets.size() ? m_code.channelOffsets[channel] : kUnlinkedOffset;
        if (offset == kUnlinkedOffset)
            std::fill_n(channels[channel], frames, 0.0f);
        else
            taps[tapCount++] = {reinterpret_cast<const float*>(block + offset), channels[channel]};
    }

    const int32_t first = GetSampleCount();
    RunSamples(m_code.mono->SampleFunction(), block, first, frames, std::span(taps).first(tapCount));

    const int32_t next = first + frames;
    m_sampleCount.store(next > kCounterWrap ? next - kCounterWrap : next, std::memory_order_relaxed);
}

bool StreamProgram::UpdateLanes() noexcept
{
    bool anyFinished = false;
    for (const PolyPart& part : m_polyParts)
        anyFinished |= part.bank->UpdateLanes();
    return anyFinished;
}

// ---- The user-interface thread --------------------------------------------------------------------------------------

StreamProgram::StreamProgram(DataLayout layout)
    : m_layout(std::move(layout)), m_process(m_layout.Slots(), m_layout.Size())
{
    m_process.Block().Set(kLaneMaskOffset, 0, kAllOnes); // the mono section is heard in its first lane
}

void StreamProgram::SwapCode(ProgramCode& code)
{
    for (size_t i = 0; i < m_polyParts.size(); ++i)
        m_polyParts[i].bank->SwapSection(code.sections[i]);
    std::swap(m_code.mono, code.mono);
    std::swap(m_code.channelOffsets, code.channelOffsets);
}

void StreamProgram::RunInitCode()
{
    m_code.mono->RunInitCode(m_process.Block(), GetSampleCount());
}

std::vector<VoiceEvent> StreamProgram::FreeLanes(VoiceBank::Which which)
{
    std::vector<VoiceEvent> voices;
    for (const PolyPart& part : m_polyParts)
        std::ranges::copy(part.bank->FreeLanes(which), std::back_inserter(voices));
    return voices;
}

void StreamProgram::SetFloatAtOffset(int offset, float value)
{
    m_process.Block().SetControl(offset, value);
    for (const PolyPart& part : m_polyParts)
        part.bank->SetControl(offset, value);
}

bool StreamProgram::HasLostAComponent() const
{
    return std::ranges::any_of(m_layout.Slots(), [](const DataLayout::Slot& slot) { return !slot.owner->IsLive(); });
}
