#include "asm/shared_tables.h"

#include "platform/numbers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace {

/// One period of a trigonometric function.
struct alignas(64) Period {
    std::array<float, kSineTableSize> samples;

    explicit Period(double (*function)(double))
    {
        for (int i = 0; i < kSineTableSize; ++i)
            samples[i] = static_cast<float>(function(2 * std::numbers::pi * i / kSineTableSize));
    }
};

struct Harmonic {
    int number;
    int divisor;
};

/// Each wave is the one before it plus one harmonic, so the whole table takes a millisecond and needs no cache file.
struct alignas(64) Wavetable {
    std::array<float, kWavetableSize> samples{};

    Wavetable(std::span<const float, kSineTableSize> period, Harmonic (*harmonicOfWave)(int))
    {
        constexpr int kStride = kSineTableSize / kWavetableWaveSize;
        for (int wave = 1; wave < kWavetableWaves; ++wave) {
            const Harmonic harmonic = harmonicOfWave(wave);
            float* const out = &samples[wave * kWavetableWaveSize];
            for (int i = 0; i < kWavetableWaveSize; ++i) {
                const float partial = period[kStride * harmonic.number * i % kSineTableSize];
                out[i] = out[i - kWavetableWaveSize] + partial / static_cast<float>(harmonic.divisor);
            }
        }
        const float gain = 1 / std::ranges::max(samples);
        for (float& sample : samples)
            sample *= gain;
    }
};

Harmonic SawHarmonic(int wave)
{
    return {wave, wave};
}

Harmonic TriangleHarmonic(int wave)
{
    const int odd = 2 * wave - 1;
    return {odd, odd * odd};
}

std::array<double, kPitchTableSize> MakePitches()
{
    constexpr int kConcertNote = 69;
    constexpr double kConcertPitch = 440;
    const double semitone = std::pow(2.0, 1.0 / 12);

    std::array<double, kPitchTableSize> pitches{};
    pitches[kConcertNote] = kConcertPitch;
    for (int note = kConcertNote + 1; note < kPitchTableSize; ++note)
        pitches[note] = pitches[note - 1] * semitone;
    for (int note = kConcertNote - 1; note >= 0; --note)
        pitches[note] = pitches[note + 1] / semitone;
    return pitches;
}

} // namespace

std::span<const float, kSineTableSize> SineTable()
{
    static const Period table([](double angle) { return std::sin(angle); });
    return table.samples;
}

std::span<const float, kSineTableSize> CosineTable()
{
    static const Period table([](double angle) { return std::cos(angle); });
    return table.samples;
}

std::span<const double, kPitchTableSize> PitchTable()
{
    static const auto table = MakePitches();
    return table;
}

std::span<const float, kWavetableSize> SawWavetable()
{
    static const Wavetable table(SineTable(), SawHarmonic);
    return table.samples;
}

std::span<const float, kWavetableSize> TriangleWavetable()
{
    static const Wavetable table(CosineTable(), TriangleHarmonic);
    return table.samples;
}

int32_t TableAddress(SharedTable table)
{
    switch (table) {
    case SharedTable::Sine: return AddressOf(SineTable().data());
    case SharedTable::Sawtooth: return AddressOf(SawWavetable().data());
    case SharedTable::Triangle: return AddressOf(TriangleWavetable().data());
    case SharedTable::None: break;
    }
    return 0;
}
