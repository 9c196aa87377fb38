#include "asm/tables/shared_tables.h"

#include "asm/tables/wavetable_files.h"
#include "platform/memory/low_memory.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

LowArray<float> OnePeriodOf(double (*function)(double))
{
    LowArray<float> samples(kSineTableSize);
    for (int i = 0; i < kSineTableSize; ++i)
        samples[i] = static_cast<float>(function(2 * std::numbers::pi * i / kSineTableSize));
    return samples;
}

LowArray<float> LowCopyOf(std::span<const float> samples)
{
    LowArray<float> copy(samples.size());
    std::ranges::copy(samples, copy.begin());
    return copy;
}

std::string (*wavetableFolder)() = [] { return std::string(); };

const LowArray<float>& Sine()
{
    static const LowArray<float> table = OnePeriodOf([](double angle) { return std::sin(angle); });
    return table;
}

const LowArray<float>& Sawtooth()
{
    static const LowArray<float> table = LowCopyOf(LoadSawWavetableFile(wavetableFolder()));
    return table;
}

const LowArray<float>& Triangle()
{
    static const LowArray<float> table = LowCopyOf(LoadTriWavetableFile(wavetableFolder()));
    return table;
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
    return std::span(Sine()).first<kSineTableSize>();
}

std::span<const float, kSineTableSize> CosineTable()
{
    static const LowArray<float> table = OnePeriodOf([](double angle) { return std::cos(angle); });
    return std::span(table).first<kSineTableSize>();
}

std::span<const double, kPitchTableSize> PitchTable()
{
    static const auto table = MakePitches();
    return table;
}

void SetWavetableFolder(std::string (*find)())
{
    wavetableFolder = find;
}

std::span<const float, kWavetableSize> SawWavetable()
{
    return std::span(Sawtooth()).first<kWavetableSize>();
}

int32_t TableAddress(SharedTable table)
{
    switch (table) {
    case SharedTable::Sine: return AddressOf(Sine());
    case SharedTable::Sawtooth: return AddressOf(Sawtooth());
    case SharedTable::Triangle: return AddressOf(Triangle());
    case SharedTable::None: break;
    }
    return 0;
}
