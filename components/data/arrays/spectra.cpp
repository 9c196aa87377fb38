#include "components/data/arrays/spectra.h"

#include <bit>
#include <cmath>

void CInstArrayPair::FillUp(Pair& pair)
{
    for (FloatArray& array : pair)
        array.resize(std::max(pair[0].size(), pair[1].size()));
}

void CInstRecordedArrayPair::SaveExtra(ArchiveWriter& archive)
{
    for (const FloatArray& array : m_pair)
        Store(archive, array);
}

void CInstRecordedArrayPair::LoadExtra(ArchiveReader& archive, int)
{
    for (FloatArray& array : m_pair)
        Restore(archive, array);
}

void CInstComplexTransform::L2R_Trigger(int id, int)
{
    Pair parts{Pull<FloatArray>(In(kReal), id), Pull<FloatArray>(In(kImaginary), id)};
    FillUp(parts);
    const auto& [realParts, imaginaryParts] = parts;
    const size_t count = std::bit_floor(realParts.size());
    if (count == 0)
        return;
    std::vector<double> real(realParts.begin(), realParts.begin() + count);
    std::vector<double> imaginary(imaginaryParts.begin(), imaginaryParts.begin() + count);
    ComplexFFT(m_direction, real, imaginary);
    m_pair[kReal].assign(real.begin(), real.end());
    m_pair[kImaginary].assign(imaginary.begin(), imaginary.end());
    TriggerOutputsSeparately();
}

void CInstGraphFFT::Refresh()
{
    constexpr size_t kMostPoints = 16'384;
    const FloatArray* array = In(0).GetFloatArray(NewTriggerId());
    if (!array) {
        if (!std::exchange(m_pair, {})[0].empty())
            TriggerOutputsSeparately();
        return;
    }
    const size_t count = std::bit_floor(std::min(array->size(), kMostPoints));
    m_pair = {FloatArray(array->begin(), array->begin() + count), FloatArray(count)};
    if (count > 0)
        MagnitudePhaseSpectrum(m_pair[0], m_pair[1]);
    TriggerOutputsSeparately();
}

void CInstPairConverter::L2R_Trigger(int id, int)
{
    auto& [first, second] = m_pair;
    const FloatArray &firstIn = Pull<const FloatArray&>(In(0), id), &secondIn = Pull<const FloatArray&>(In(1), id);
    first = firstIn;
    second = secondIn;
    FillUp(m_pair);
    for (size_t index = 0; index < first.size(); ++index)
        std::tie(first[index], second[index]) = Convert(first[index], second[index]);
    TriggerOutputs(id);
}

std::pair<float, float> CInstRItoMagPhase::Convert(float real, float imaginary) const
{
    constexpr double kHalfTurn = 3.1415926, kTurn = 6.283185307;
    // An empty bin has no angle, and adding 0 takes the sign off a real part of -0.
    const float angle = imaginary == 0 ? 0 : std::atan(imaginary / (real + 0.0f));
    return {std::hypot(real, imaginary), angle + (real < 0 ? kHalfTurn : imaginary < 0 ? kTurn : 0)};
}

std::pair<float, float> CInstMagPhaseToRI::Convert(float magnitude, float phase) const
{
    return {std::cos(double{phase}) * magnitude, std::sin(double{phase}) * magnitude};
}
