// All that the stream engine does on the audio thread, in the order of the calls. Nothing here allocates, frees or
// takes a lock. In plain code, the loop over the samples is asm/running/entry_stub.S, and the one over the voices is
// Poly to Mono's code. Translated code has them the other way round.

#include "asm/running/entry_stub.h"
#include "engine/streams/numbers.h"
#include "engine/streams/program/fast_code.h"
#include "engine/streams/program/stream_program.h"
#include "engine/streams/stream_engine.h"
#include "platform/threads/clock.h"

#include <algorithm>
#include <bit>
#include <immintrin.h>
#include <limits>

namespace {

/// A power of two, so that what runs on every nth sample keeps its step.
constexpr int32_t kCounterWrap = 1 << 30;

/// Halfway from an envelope's release to its last stage.
constexpr float kEnded = 4.5f;

/// Oscillators and filters do some of their work on every fourth sample of a voice.
constexpr uint32_t kPhases = 4;

using Process = backend::Kernel::Process;

/// Since the voice began.
int32_t SamplesOf(const uint8_t* block, int32_t counter)
{
    return counter - *reinterpret_cast<const int32_t*>(block + kStartSampleOffset);
}

uint32_t PhaseOf(const Process& process)
{
    return static_cast<uint32_t>(SamplesOf(process.block, process.counter)) % kPhases;
}

Process After(int frames, const Process& process)
{
    return {process.block, process.outputs + frames * kLaneCount, process.counter + frames};
}

/// Puts 0 in the place of each NaN and infinity, and answers whether there was one.
bool SilenceNonFinite(std::span<float* const> channels, int frames) noexcept
{
    bool wasAny = false;
    for (float* channel : channels) {
        const auto isFinite = [](float sample) { return std::isfinite(sample); };
        float* const end = channel + frames;
        for (float* sample = channel; (sample = std::find_if_not(sample, end, isFinite)) != end; *sample = 0)
            wasAny = true;
    }
    return wasAny;
}

/// Puts 0 in their place, and answers whether there was one. Other patterns of bits may be masks or integers.
template <class Real, class Bits>
bool ReplaceNaNs(uint8_t* data, int size, bool infinitiesToo) noexcept
{
    using Limits = std::numeric_limits<Real>;
    constexpr Bits kNaN = std::bit_cast<Bits>(Limits::quiet_NaN()), kInfinity = std::bit_cast<Bits>(Limits::infinity());
    bool wasAny = false;
    for (Bits& bits : std::span(reinterpret_cast<Bits*>(data), size / sizeof(Bits))) {
        const Bits withoutSign = bits & ~Bits{} >> 1;
        if (withoutSign != kNaN && (withoutSign != kInfinity || !infinitiesToo))
            continue;
        bits = 0;
        wasAny = true;
    }
    return wasAny;
}

/// If they are out of step, one goes ahead until they are in step, and the other catches up in the end.
void RunPair(backend::Translation& code, const Process& first, const Process& second, int frames) noexcept
{
    constexpr int kFewestFramesWorthIt = 48;
    const int lead = frames < kFewestFramesWorthIt ? 0 : (PhaseOf(first) - PhaseOf(second)) % kPhases;
    if (lead == kPhases - 1)
        return RunPair(code, second, first, frames);
    code.Run({{second}}, lead);
    code.Run({{first, After(lead, second)}}, frames - lead);
    code.Run({{After(frames - lead, first)}}, lead);
}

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
    if (!m_program || m_program->IsStuck() || IsSuspended() || frames <= 0) {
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
        if (const LoopNumber endless = m_program->Run(std::span(slices).first(channels.size()), count)) {
            ReportEndless(endless);
            return RenderSamples(channels, frames); // silence, for now it is stuck
        }
        m_program->OnSamplesRun();
        m_program->BringPhasesBack();
        const bool isHeard = SilenceNonFinite(std::span(slices).first(channels.size()), count);
        m_program->ClearNaNs(count, isHeard);
        if (isHeard)
            m_gaveNaNs.Ring();
    }
    return true;
}

LoopNumber StreamProgram::Run(std::span<float* const> channels, int frames) noexcept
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
    const LoopNumber endless =
        m_code.mono->Enter([&] { return RunStretches(first, frames, std::span(taps).first(tapCount)); });

    const int32_t next = first + frames;
    m_sampleCount.store(next > kCounterWrap ? next - kCounterWrap : next, std::memory_order_relaxed);
    return endless;
}

/// Where the translation ends and begins again, all data blocks are as the plain code would have left them.
LoopNumber StreamProgram::RunStretches(int32_t counter, int frames, std::span<SampleTap> taps) noexcept
{
    for (int count; frames > 0; frames -= count, counter += count) {
        const bool canTranslationRun = m_fastCode && m_fastCode->CanRun();
        const int translated = canTranslationRun ? std::min(m_fastCode->CountUntilPlain(counter), frames) : 0;
        count = canTranslationRun ? std::max(translated, 1) : frames;
        // Plain samples run in one call, or a Clock Cycles would measure the calls, too.
        while (!translated && count < frames && m_fastCode->CountUntilPlain(counter + count) == 0)
            ++count;
        const LoopNumber endless =
            translated ? m_fastCode->Run(counter, count, taps)
                       : RunSamples(m_code.mono->SampleFunction(), m_process.Block().Address(), counter, count, taps);
        if (endless)
            return endless;
        for (SampleTap& tap : taps)
            tap.destination += count;
    }
    return 0;
}

// Translated: first the voices, a whole chunk of samples each, and then the mono section.

bool FastCode::CanRun() const noexcept
{
    if (!std::ranges::all_of(m_recorders, &Recorder::RecordsAlone))
        return false;
    for (const Voices& voices : m_voices)
        for (const auto& process : voices.bank->Processes())
            for (const auto* code : {&voices.code, &voices.codeForOthers})
                if (*code && !(*code)->Accepts(process->Block().Data()))
                    return false;
    return !m_mono || m_mono->Accepts(m_monoBlock.Get());
}

int32_t FastCode::CountUntilPlain(int32_t counter) const noexcept
{
    int32_t count = m_mono ? m_mono->CountUntilPlain(counter) : INT32_MAX;
    for (const Voices& voices : m_voices)
        for (const auto& process : voices.bank->Processes())
            count = std::min(count, voices.code->CountUntilPlain(SamplesOf(process->Block().Data(), counter)));
    return count;
}

LoopNumber FastCode::Run(int32_t counter, int frames, std::span<const SampleTap> taps) noexcept
{
    for (int done = 0; done < frames; done += kChunk) {
        const int count = std::min(frames - done, kChunk);
        *m_firstSample = counter + done;
        for (Voices& voices : m_voices) {
            if (voices.codeInTurns && voices.bank->Processes().size() > 1) {
                RunSamples(voices.codeInTurns->Entry(), m_monoBlock, *m_firstSample, count, {});
                continue;
            }
            voices.RunProcesses(*m_firstSample, count);
            voices.AddUp(count);
        }
        if (const LoopNumber endless = RunMono(count, taps, done))
            return endless;
    }
    return 0;
}

/// Two at a time, and if possible two that are in step, because a pair skips only what both can.
void FastCode::Voices::RunProcesses(int32_t counter, int frames) noexcept
{
    backend::Translation& usual = codeForOthers ? *codeForOthers : *code;
    const auto pairUp = [&](std::optional<Process>& waiting, Process process) {
        if (waiting)
            RunPair(usual, *std::exchange(waiting, std::nullopt), process, frames);
        else
            waiting = process;
    };

    std::array<std::optional<Process>, kPhases> waiting;
    for (int number = 0; const auto& soundProcess : bank->Processes()) {
        const Process process{soundProcess->Block().Data(), OutputsOf(number)->data(), counter};
        if (number++ == 0 && codeForOthers)
            code->Run({{process}}, frames);
        else
            pairUp(waiting[PhaseOf(process)], process);
    }
    std::optional<Process> odd;
    for (const std::optional<Process>& process : waiting)
        if (process)
            pairUp(odd, *process);
    if (odd)
        usual.Run({{*odd}}, frames);
}

/// As Poly to Mono's loop does: from the last process to the first, and with denormals whatever the thread prefers.
[[gnu::target("avx2")]] void FastCode::Voices::AddUp(int frames) noexcept
{
    const unsigned callersSettings = _mm_getcsr();
    _mm_setcsr(_MM_MASK_MASK);
    for (size_t output = 0; output < sums.size(); ++output) {
        const size_t heard = std::min(bank->Processes().size(), mostHeard[output]);
        for (int at = 0; at < frames * kLaneCount; at += 4 * kLaneCount) { // four frames, even past the end
            __m256 first{}, second{};
            for (size_t process = heard; process-- > 0;) {
                first += _mm256_load_ps(&OutputsOf(process)[output][at]);
                second += _mm256_load_ps(&OutputsOf(process)[output][at + 2 * kLaneCount]);
            }
            _mm256_store_ps(&sums[output][at], first);
            _mm256_store_ps(&sums[output][at + 2 * kLaneCount], second);
        }
    }
    _mm_setcsr(callersSettings);
}

LoopNumber FastCode::RunMono(int frames, std::span<const SampleTap> taps, int firstFrame) noexcept
{
    if (m_mono) {
        m_mono->Run({{{m_monoBlock.Get(), m_channels.data(), *m_firstSample}}}, frames);
        for (size_t i = 0; i < taps.size(); ++i)
            std::copy_n(&m_channels[i * kChunk], frames, taps[i].destination + firstFrame);
        return 0;
    }
    std::array<SampleTap, StreamProgram::kMaxChannels> moved;
    for (size_t i = 0; i < taps.size(); ++i)
        moved[i] = {taps[i].source, taps[i].destination + firstFrame};
    return RunSamples(m_plainMono->Entry(), m_monoBlock, *m_firstSample, frames, std::span(moved).first(taps.size()));
}

// A NaN would stay in a filter for ever, though a limiter behind it may hide that. So what the mono section carries on
// to the next sample goes back to 0. Not every infinity does: the level of silence in decibels is one.

void StreamProgram::ClearNaNs(int frames, bool isHeard) noexcept
{
    constexpr int kSamplesBetweenLooks = 4096; // while all seems well
    if (!isHeard && GetSampleCount() % kSamplesBetweenLooks >= frames)
        return;
    for (const DataLayout::Slot& slot : m_monoSlots) {
        if (slot.size > 2 * kVectorBytes && !isHeard) // an array may be long
            continue;
        uint8_t* const data = m_process.Block().Data() + slot.offset;
        const bool hadNaNs =
            slot.shape == DataLayout::Shape::Vectors   ? ReplaceNaNs<float, uint32_t>(data, slot.size, isHeard)
            : slot.shape == DataLayout::Shape::Doubles ? ReplaceNaNs<double, uint64_t>(data, slot.size, isHeard)
                                                       : false;
        if (hadNaNs && isHeard)
            Blame(slot.owner);
    }
}

// After the samples: which keys went up before their voices were heard?

void StreamProgram::OnSamplesRun() noexcept
{
    for (const PolyPart& part : m_polyParts)
        for (const auto& process : part.bank->Processes())
            process->OnSamplesRun();
}

void CSoundProcess::OnSamplesRun() noexcept
{
    for (int lane = 0; lane < kLaneCount; ++lane)
        if (!std::exchange(m_lanes[lane].heard, true) && !m_lanes[lane].gate)
            ReleaseEnvelopes(lane);
}

// An oscillator takes 1 off its phase for every sample. After a frequency in Hertz, where 1 is half the sample rate, it
// would be silent for minutes, and a float beyond 16,777,216 for good.

void StreamProgram::BringPhasesBack() noexcept
{
    const __m128 farthest = _mm_set1_ps(32'768); // beyond it, an entry's number in the sine table is no 32-bit integer
    const auto bringBack = [&](DataBlock& block) {
        for (const int offset : m_layout.Phases()) {
            if (!block.Holds(offset))
                continue;
            float* const data = reinterpret_cast<float*>(block.Data() + offset);
            const __m128 phases = _mm_load_ps(data);
            const __m128 strays = _mm_cmpnlt_ps(_mm_andnot_ps(_mm_set1_ps(-0.0f), phases), farthest); // or NaN
            if (_mm_movemask_ps(strays))
                _mm_store_ps(data, _mm_andnot_ps(strays, phases));
        }
    };
    bringBack(m_process.Block());
    for (const PolyPart& part : m_polyParts)
        for (const auto& process : part.bank->Processes())
            bringBack(process->Block());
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
        EndLane(lane);
        anyFinished = true;
    }
    return anyFinished;
}

void CSoundProcess::EndLane(int lane) noexcept
{
    m_block.Set(kLaneMaskOffset, lane, 0);
    m_block.Set(kTriggerCounterOffset, lane, 0.0f);
    m_lanes[lane].finished = true;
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
