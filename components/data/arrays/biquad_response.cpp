#include "components/data/arrays/biquad_response.h"

#include <numbers>

using Complex = std::complex<double>;

void CInstBiquadResponse::Sweep(int id, const std::function<double(Complex)>& point)
{
    double values[kCount];
    for (int in = 0; in < kCount; ++in)
        values[in] = In(in).GetFloat(id);
    const int count = In(kCount).GetInt(id);
    const double sampleRate = In(kSampleRate).GetFloat(id);
    const bool byRatio = Inputs().back()->GetBoolean(id);
    if (!TryToResize(m_value, count))
        return;

    const auto onAxis = [&](float hertz) -> double { return byRatio ? std::log10(hertz) : hertz; };
    const double start = onAxis(values[kStart]), end = onAxis(values[kEnd]);
    for (int index = 0; index < count; ++index) {
        const double position = start + index * (end - start) / count;
        const double angle = 2 * std::numbers::pi * (byRatio ? std::pow(10, position) : position) / sampleRate;
        const Complex delay(std::cos(angle), -std::sin(angle));
        const auto polynomial = [&](int first) {
            return values[first] + delay * (values[first + 1] + delay * values[first + 2]);
        };
        m_value[index] = point(polynomial(kNumerator) / polynomial(kDenominator));
    }
}

void CInstBiquadFreq::Compute(int id)
{
    const bool inDecibels = In(kInDecibels).GetBoolean(id);
    Sweep(id,
          [=](Complex response) { return inDecibels ? 10 * std::log10(std::norm(response)) : std::norm(response); });
}

void CInstBiquadPhase::Compute(int id)
{
    Sweep(id, [](Complex response) { return std::atan2(response.real(), -response.imag()); });
}
