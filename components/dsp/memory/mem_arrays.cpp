#include "components/dsp/memory/mem_arrays.h"

#include "components/dsp/maths/fft.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <algorithm>
#include <bit>
#include <cmath>

// Splitting

void MemSplitter::L2R_Trigger(int id, int)
{
    const MemList before = std::exchange(m_waves, Split(id));
    TriggerOutputs(id);
}

MemList MemSplitter::Split(int id)
{
    const int waveSize = In(kWaveSize).GetInt(id);
    m_source.Take({waveSize > 0 ? In(kSource).GetMem(id) : nullptr});
    const std::unique_ptr<CMem> whole = m_source.First() ? Prepare(id, *m_source.First(), waveSize) : nullptr;

    MemList waves;
    const size_t count = whole ? whole->Floats().size() / waveSize : 0, bytes = waveSize * sizeof(float);
    if (MemList::Allows(count))
        for (size_t wave = 0; wave < count; ++wave)
            waves.Add(whole->View(wave * bytes, bytes, whole->Channels()));
    return waves;
}

const MemArray* MemSplitter::R2L_GetMemArray(int, int)
{
    return CountWaves() > 0 ? &m_waves.Array() : nullptr;
}

std::string MemSplitter::R2L_GetString(int, CInstReference*, int)
{
    std::string text = Format("n waves=%d\r\nindex\tsize in bytes\r\n", CountWaves());
    for (int wave = 0; wave < CountWaves(); ++wave)
        text += Format("%d\t\t%d\t\r\n", wave, m_waves[wave]->Size());
    return text;
}

std::unique_ptr<CMem> CInstMemToMemArray::Prepare(int, const CMem& source, int)
{
    return source.View(0, source.Size(), source.Channels());
}

// Mipmaps

namespace {

constexpr int kNominalRate = 44'100;
constexpr int kMostFilters = 5;

/// As many octaves as a wave of that size has harmonics.
int CountLevels(int waveSize, float perOctave)
{
    const int wholeHertz = kNominalRate / waveSize;
    const float harmonics = wholeHertz > 0 ? kNominalRate / 2.0 / wholeHertz : waveSize / 2;
    const float logarithm = std::log10(double{harmonics}), ofTwo = std::log10(2.0);
    return std::max(0, TruncateToInt(double{logarithm} / ofTwo * perOctave));
}

/// Each filter has two poles.
void LowPass(std::span<float> samples, float hertz, int filters)
{
    const double coefficient = 1 - std::exp(hertz * -6.28318 / kNominalRate);
    std::vector<double> states(2 * filters);
    for (float& sample : samples) {
        double value = sample;
        for (double& state : states)
            value = state += coefficient * (value - state);
        sample = value;
    }
}

/// Keeps about one part in so many of the lowest bins.
void CutSpectrum(std::span<float> wave, float parts)
{
    const int size = wave.size();
    const int end = TruncateToInt(size * (1 - 1.0 / parts) - 1), begin = TruncateToInt((size - end + 1) * 0.5);

    std::vector<double> real(std::bit_ceil(wave.size())), imaginary(real.size());
    std::ranges::copy(wave, real.begin());
    ComplexFFT(FftDirection::Forward, real, imaginary);
    for (int bin = std::max(begin, 0); bin < std::min(end, size); ++bin)
        real[bin] = imaginary[bin] = 0;
    ComplexFFT(FftDirection::Inverse, real, imaginary);
    std::copy_n(real.begin(), size, wave.begin());
}

} // namespace

void CInstMemToMipmap::OnInputLinksChanged(int in)
{
    if (in == kSource && !In(kSource).IsLinked())
        Refresh();
}

std::unique_ptr<CMem> CInstMemToMipmap::Prepare(int id, const CMem& source, int waveSize)
{
    const float highestCutoff = In(kHighestCutoff).GetFloat(id), perOctave = In(kLevelsPerOctave).GetFloat(id);
    const int filters = std::clamp(In(kFilterCount).GetInt(id), 0, kMostFilters);
    const bool bySpectrum = In(kBySpectrum).GetBoolean(id);

    const size_t waveCount = source.Floats().size() / waveSize;
    const std::span<const float> waves = source.Floats().first(waveCount * waveSize);
    m_levels = waveCount > 0 ? CountLevels(waveSize, perOctave) : 0;
    auto all = MemList::Allows(m_levels * waveCount)
                   ? CMem::TryToMake(m_levels * waves.size_bytes(), CMem::kUnknownLayout)
                   : nullptr;
    for (int level = 0; all && level < m_levels; ++level) {
        const std::span<float> copies = all->Floats().subspan(level * waves.size(), waves.size());
        const float octaves = level * (1 / perOctave);
        std::ranges::copy(waves, copies.begin());
        if (!bySpectrum)
            LowPass(copies, highestCutoff / std::exp2(octaves), filters);
        else
            for (size_t wave = 0; wave < waveCount; ++wave)
                CutSpectrum(copies.subspan(wave * waveSize, waveSize), std::exp2(octaves + 1));
    }
    return all;
}

// Picking

namespace {

enum PickInput { kArray, kIndex };

CMem* Pick(const CInst& picker, int id)
{
    const size_t index = picker.In(kIndex).GetInt(id);
    const MemArray* array = picker.In(kArray).GetMemArray(id);
    return array && index < array->size() ? (*array)[index] : nullptr;
}

} // namespace

CMem* CInstMemArrayGetAt::R2L_GetMem(int id, int)
{
    return Pick(*this, id);
}

void CInstMemGetAt::L2R_Trigger(int, int in)
{
    if (in == kIndex)
        return;
    m_found = Pick(*this, NewTriggerId());
    TriggerOutputsSeparately();
}
