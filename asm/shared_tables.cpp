#include "asm/shared_tables.h"

#include "asm/wavetable_files.h"
#include "platform/application.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"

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

std::string WavetableFolder()
{
    return IsApplicationMode() ? GetPluginFolder() : GetInstallFolder();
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
    static const std::vector<float> table = LoadSawWavetableFile(WavetableFolder());
    return std::span(table).first<kWavetableSize>();
}

std::span<const float, kWavetableSize> TriangleWavetable()
{
    static const std::vector<float> table = LoadTriWavetableFile(WavetableFolder());
    return std::span(table).first<kWavetableSize>();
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
