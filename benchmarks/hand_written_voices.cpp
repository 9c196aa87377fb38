// Compiled with -O3.

#include "hand_written_voices.h"

#include "asm/tables/shared_tables.h"

#include <bit>
#include <cmath>

namespace {

constexpr int kLanes = 4;
constexpr int kSamplesPerCoefficients = 4;
constexpr int kRowShift = std::countr_zero(unsigned{kWavetableWaveSize});

__m128 All(float value)
{
    return _mm_set1_ps(value);
}

__m128 Gather(const float* table, __m128i indexes)
{
    const auto index = std::bit_cast<std::array<int, kLanes>>(indexes);
    return _mm_setr_ps(table[index[0]], table[index[1]], table[index[2]], table[index[3]]);
}

__m128 ReadWave(const float* table, __m128i row, __m128 phase)
{
    const __m128i wrap = _mm_set1_epi32(kWavetableWaveSize - 1);
    const __m128 position = phase * All(kWavetableWaveSize);
    const __m128i nearest = _mm_cvtps_epi32(position);
    const __m128 lower = Gather(table, (nearest & wrap) | row);
    const __m128 upper = Gather(table, (_mm_add_epi32(nearest, _mm_set1_epi32(1)) & wrap) | row);
    return lower + (upper - lower) * (position - _mm_cvtepi32_ps(nearest));
}

struct Coefficients {
    __m128 a0, b1, b2;
};

Coefficients LowPass(const float* sines, __m128 cutoff, __m128 damping)
{
    constexpr int kQuarterTurn = kSineTableSize / 4;
    const __m128i angle = _mm_cvtps_epi32(_mm_max_ps(_mm_min_ps(cutoff, All(0.99f)), All(0.005f)) * All(kQuarterTurn));
    const __m128 k = Gather(sines, angle) / Gather(sines + kQuarterTurn, angle);
    const __m128 kk = k * k, r = k * damping;
    const __m128 n = 1 / (kk + 1 + r);
    return {kk * n, (kk - 1) * 2 * n, (kk + 1 - r) * n};
}

__m128 Filter(auto& section, const Coefficients& c, __m128 in)
{
    const __m128 w = in - (c.b1 * section.d1 + c.b2 * section.d2);
    const __m128 out = c.a0 * (w + section.d2 + section.d1 + section.d1);
    section = {w, section.d1}; // the saw never stops, so nothing decays into denormal numbers
    return out;
}

} // namespace

HandWrittenVoices::HandWrittenVoices(const Sound& sound, std::span<const float> frequencies) : m_sound(sound)
{
    for (size_t first = 0; first < frequencies.size(); first += kLanes) {
        const __m128 frequency = _mm_loadu_ps(&frequencies[first]);
        const __m128 harmonics = _mm_min_ps(_mm_rcp_ps(frequency), All(kWavetableWaves - 1)) - 0.5f;
        Group& group = m_groups.emplace_back();
        group.step = frequency * 0.5f;
        group.row = _mm_slli_epi32(_mm_cvtps_epi32(harmonics), kRowShift);
        group.envelope = {.level = All(0), .slope = All(1.0f / sound.attack), .floor = All(-1), .ceiling = All(1)};
    }
}

void HandWrittenVoices::ReleaseAll()
{
    for (Group& group : m_groups) {
        const __m128 level = group.envelope.level;
        group.envelope = {level, level / All(-m_sound.release), All(0), All(INFINITY)};
    }
}

[[gnu::cold, gnu::noinline]] HandWrittenVoices::Envelope HandWrittenVoices::Turn(Envelope envelope) const
{
    auto& [level, slope, floor, ceiling] = envelope;
    for (int lane = 0; lane < kLanes; ++lane) {
        if (level[lane] >= ceiling[lane]) { // the decay begins
            level[lane] = 1;
            slope[lane] = (m_sound.sustain - 1) / m_sound.decay;
            floor[lane] = m_sound.sustain;
            ceiling[lane] = INFINITY;
        } else if (level[lane] <= floor[lane]) { // the decay or the release is over
            level[lane] = floor[lane];
            slope[lane] = 0;
            floor[lane] = -1;
        }
    }
    return envelope;
}

void HandWrittenVoices::Render(Group& group, __m128* mix) const
{
    const float* const saws = SawWavetable().data();
    const float* const sines = SineTable().data();
    const __m128 cutoff = All(m_sound.cutoff), damping = All(1 / m_sound.resonance);

    auto [phase, step, row, envelope, first, second] = group;
    for (int frame = 0; frame < kFrames; frame += kSamplesPerCoefficients) {
        Coefficients coefficients;
#pragma GCC unroll 4
        for (int i = 0; i < kSamplesPerCoefficients; ++i) {
            envelope.level += envelope.slope;
            if (_mm_movemask_ps(_mm_or_ps(_mm_cmpge_ps(envelope.level, envelope.ceiling),
                                          _mm_cmple_ps(envelope.level, envelope.floor))))
                envelope = Turn(envelope);
            if (i == 0)
                coefficients = LowPass(sines, envelope.level * cutoff, damping);

            const __m128 saw = ReadWave(saws, row, phase);
            phase += step;
            phase -= _mm_and_ps(_mm_cmpge_ps(phase, All(1)), All(1));
            mix[frame + i] += Filter(second, coefficients, Filter(first, coefficients, saw)) * envelope.level;
        }
    }
    group = {phase, step, row, envelope, first, second};
}

void HandWrittenVoices::Render(std::span<float, kFrames> out)
{
    __m128 mix[kFrames] = {};
    for (Group& group : m_groups)
        Render(group, mix);
    for (int frame = 0; frame < kFrames; frame += kLanes) {
        __m128* const four = &mix[frame];
        _MM_TRANSPOSE4_PS(four[0], four[1], four[2], four[3]);
        _mm_storeu_ps(&out[frame], four[0] + four[1] + four[2] + four[3]);
    }
}
