#include "components/dsp/maths/fft.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

namespace {

void SortByReversedBits(std::span<double> x, std::span<double> y)
{
    for (size_t i = 0, j = 0; i + 1 < x.size(); ++i) {
        if (i < j) {
            std::swap(x[i], x[j]);
            std::swap(y[i], y[j]);
        }
        size_t bit = x.size() / 2; // j counts from its highest bit down
        for (; bit <= j; bit /= 2)
            j -= bit;
        j += bit;
    }
}

/// Makes transforms of twice the length out of neighbouring ones.
void JoinHalves(std::span<double> x, std::span<double> y, size_t half, double angle)
{
    const double stepX = std::cos(angle), stepY = std::sin(angle);
    double turnX = 1, turnY = 0;
    for (size_t first = 0; first < half; ++first) {
        for (size_t even = first, odd = first + half; odd < x.size(); even += 2 * half, odd += 2 * half) {
            const double turnedX = turnX * x[odd] - turnY * y[odd];
            const double turnedY = turnX * y[odd] + turnY * x[odd];
            x[odd] = x[even] - turnedX;
            y[odd] = y[even] - turnedY;
            x[even] += turnedX;
            y[even] += turnedY;
        }
        turnY = std::exchange(turnX, turnX * stepX - turnY * stepY) * stepY + turnY * stepX;
    }
}

float PhaseInDegrees(double real, double imaginary)
{
    constexpr double kNothing = 1e-18;
    if (std::abs(real) < kNothing && std::abs(imaginary) < kNothing)
        return 0;
    return std::atan2(imaginary + 0.0, real) * 180 / std::numbers::pi; // the sum turns -0 into 0
}

} // namespace

void ComplexFFT(FftDirection direction, std::span<double> real, std::span<double> imaginary)
{
    const double halfTurn = direction == FftDirection::Forward ? -std::numbers::pi : std::numbers::pi;
    SortByReversedBits(real, imaginary);
    // First all that is within stretches of 2,048 points, which stay in the cache.
    const size_t count = real.size();
    for (size_t done = 1, length = std::min<size_t>(count, 2048); done < count; done = length, length *= 2)
        for (size_t first = 0; first < count; first += length)
            for (size_t half = done; half < length; half *= 2)
                JoinHalves(real.subspan(first, length), imaginary.subspan(first, length), half, halfTurn / half);

    if (direction == FftDirection::Forward)
        for (const std::span<double> parts : {real, imaginary})
            for (double& part : parts)
                part /= parts.size();
}

void MagnitudeSpectrum(std::span<float> values)
{
    MagnitudePhaseSpectrum(values, {});
}

void MagnitudePhaseSpectrum(std::span<float> values, std::span<float> phases)
{
    const size_t count = values.size();
    std::vector<double> real(values.begin(), values.end()), imaginary(count);
    ComplexFFT(FftDirection::Inverse, real, imaginary);
    for (size_t bin = 0; bin < count; ++bin)
        values[bin] = std::sqrt(real[bin] * real[bin] + imaginary[bin] * imaginary[bin]);
    for (size_t bin = 0; bin < std::min(count, phases.size()); ++bin)
        phases[bin] = PhaseInDegrees(real[bin] / count, imaginary[bin] / count);
}

void ToDecibels(std::span<float> values)
{
    for (float& value : values)
        value = 20 * std::log10(value);
}

float ArrayMax(std::span<const float> values)
{
    return std::ranges::max(values);
}

float ArrayMin(std::span<const float> values)
{
    return std::ranges::min(values);
}

int ArrayArgMax(std::span<const float> values)
{
    constexpr size_t kBlock = 32; // of which most have nothing larger, as the processor sees at a glance
    size_t largest = 0;
    for (size_t first = 0; first < values.size(); first += kBlock) {
        const std::span block = values.subspan(first, std::min(kBlock, values.size() - first));
        const float largestYet = values[largest];
        int larger = 0;
        if (block.size() == kBlock)
            for (size_t i = 0; i < kBlock; ++i)
                larger |= block[i] > largestYet;
        if (larger || block.size() < kBlock)
            for (size_t i = first; i < first + block.size(); ++i)
                largest = values[i] > values[largest] ? i : largest;
    }
    return largest;
}
