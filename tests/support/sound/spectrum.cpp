#include "support/sound/spectrum.h"

#include <complex>
#include <numbers>

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

/// One line of the spectrum, under a Blackman-Harris window.
std::complex<double> Line(std::span<const float> samples, double frequency)
{
    constexpr double kWindow[] = {0.35875, -0.48829, 0.14128, -0.01168};
    const std::complex<double> windowStep = std::polar(1.0, kTurn / samples.size());
    const std::complex<double> step = std::polar(1.0, -kTurn * frequency);

    std::complex<double> sum, phase = 1, windowPhase = 1;
    for (const float sample : samples) {
        const double c = windowPhase.real();
        const double weight =
            kWindow[0] + kWindow[1] * c + kWindow[2] * (2 * c * c - 1) + kWindow[3] * (4 * c * c - 3) * c;
        sum += phase * (weight * sample);
        phase *= step;
        windowPhase *= windowStep;
    }
    return sum * (2 / (kWindow[0] * samples.size()));
}

} // namespace

double AmplitudeAt(std::span<const float> samples, double frequency)
{
    return std::abs(Line(samples, frequency));
}

/// From how far the phase has drifted between the two halves.
double CentsOff(std::span<const float> samples, double frequency)
{
    const size_t half = samples.size() / 2;
    const std::complex<double> expected =
        Line(samples.first(half), frequency) * std::polar(1.0, kTurn * frequency * half);
    const double drift = std::arg(Line(samples.subspan(half, half), frequency) / expected);
    return 1200 * std::log2(1 + drift / (kTurn * frequency * half));
}

double FrequencyOfNote(double note, int sampleRate)
{
    return 440 * std::exp2((note - 69) / 12) / sampleRate;
}
