#include "asm/tables/wavetable_files.h"

#include "asm/tables/shared_tables.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>

namespace {

constexpr size_t kFileSize = kWavetableSize * sizeof(float);

struct Harmonic {
    int number;
    int divisor;
};

struct Shape {
    const char* fileName;
    std::span<const float, kSineTableSize> (*period)();
    Harmonic (*harmonicOfWave)(int wave); ///< the one that the wave before it lacks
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

/// Each wave is the one before it plus one harmonic, so the whole table takes about a millisecond.
std::vector<float> Compute(const Shape& shape)
{
    constexpr int kStride = kSineTableSize / kWavetableWaveSize;
    const auto period = shape.period();
    std::vector<float> samples(kWavetableSize);
    for (int wave = 1; wave < kWavetableWaves; ++wave) {
        const Harmonic harmonic = shape.harmonicOfWave(wave);
        float* const out = &samples[wave * kWavetableWaveSize];
        for (int i = 0; i < kWavetableWaveSize; ++i) {
            const float partial = period[kStride * harmonic.number * i % kSineTableSize];
            out[i] = out[i - kWavetableWaveSize] + partial / static_cast<float>(harmonic.divisor);
        }
    }
    const float gain = 1 / std::ranges::max(samples);
    for (float& sample : samples)
        sample *= gain;
    return samples;
}

/// A table is scaled to a peak of 1. What isn't is damaged, and would be silent or deafening.
bool IsPlausible(std::span<const float> samples)
{
    constexpr float kRounding = 0.001f;
    return std::ranges::all_of(samples, [](float sample) { return std::abs(sample) < 1 + kRounding; }) &&
           std::ranges::max(samples) > 1 - kRounding;
}

std::optional<std::vector<float>> Read(const std::string& path)
{
    try {
        const Bytes bytes = ReadFile(path);
        if (bytes.size() != kFileSize)
            return std::nullopt;
        std::vector<float> samples(kWavetableSize);
        std::memcpy(samples.data(), bytes.data(), kFileSize);
        return IsPlausible(samples) ? std::optional(std::move(samples)) : std::nullopt;
    } catch (const FileError&) {
        return std::nullopt;
    }
}

std::vector<float> Load(const Shape& shape, std::string_view folder)
{
    if (folder.empty())
        return Compute(shape);
    const std::string path = JoinPath(folder, shape.fileName);
    if (std::optional<std::vector<float>> stored = Read(path))
        return std::move(*stored);

    std::vector<float> samples = Compute(shape);
    try {
        WriteFile(path, {reinterpret_cast<const uint8_t*>(samples.data()), kFileSize});
    } catch (const FileError&) {
        // An installed program rarely may write beside itself.
    }
    return samples;
}

} // namespace

std::vector<float> LoadSawWavetableFile(std::string_view folder)
{
    return Load({"saw2KtableVL.dat", SineTable, SawHarmonic}, folder);
}

std::vector<float> LoadTriWavetableFile(std::string_view folder)
{
    return Load({"tri2KtableVL.dat", CosineTable, TriangleHarmonic}, folder);
}
