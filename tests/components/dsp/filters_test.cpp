#include "component_runner.h"

#include <gmock/gmock.h>

#include <complex>
#include <numbers>

namespace {

using testing::Each;
using testing::FloatNear;

constexpr double kPi = std::numbers::pi;

/// The analogue prototype, at the frequency that the bilinear transform maps this one to.
double GainOfOneSection(double frequency, double cutoff, double q)
{
    const std::complex<double> s(0, std::tan(kPi * frequency / 2) / std::tan(kPi * cutoff / 2));
    return 1 / std::abs(s * s + s / q + 1.0);
}

double GainOf(std::span<const float> impulseResponse, double frequency)
{
    std::complex<double> sum;
    for (int i = 0; i < std::ssize(impulseResponse); ++i)
        sum += std::polar(1.0, -kPi * frequency * i) * double{impulseResponse[i]};
    return std::abs(sum);
}

class Filters : public ComponentRunner {
protected:
    static std::vector<float> ImpulseResponse(CodeRunner& filter)
    {
        std::vector<float> samples(3000);
        filter.Set("in0", 1);
        filter.Render("out0", std::span(samples).first(1));
        filter.Set("in0", 0);
        filter.Render("out0", std::span(samples).subspan(1));
        return samples;
    }

    CodeRunner LowPass(float cutoff, float q)
    {
        CodeRunner filter = Start(Kind::BiquadFilter);
        filter.Set("in1", cutoff);
        filter.Set("in2", q);
        return filter;
    }
};

TEST_F(Filters, TheLowPassIsTwoSectionsAndKeepsItsLevelAtLowCutoffs)
{
    const struct {
        float cutoff, q, clamped;
    } cases[] = {{0.5f, 0.7071f, 0.5f}, {0.1f, 4, 0.1f}, {0.007f, 0.7071f, 0.007f}, {-1, 1, 0.005f}, {2, 1, 0.99f}};
    for (const auto [cutoff, q, clamped] : cases) {
        CodeRunner filter = LowPass(cutoff, q);
        const std::vector<float> response = ImpulseResponse(filter);
        for (const double frequency : {0.0, clamped / 2.0, clamped * 1.0}) {
            const double expected = std::pow(GainOfOneSection(frequency, clamped, q), 2);
            EXPECT_NEAR(GainOf(response, frequency) / expected, 1, 0.015) << cutoff << " at " << frequency;
        }
    }
}

TEST_F(Filters, CoefficientsAndSectionMakeOneLowPass)
{
    CodeRunner coefficients = Start(Kind::FilterCoefficients), section = Start(Kind::BiquadFilterCoeff);
    coefficients.Set("in0", 0.2f);
    coefficients.Set("in1", 2);
    coefficients.Run();
    for (int i = 0; i < 5; ++i)
        section.Set("in" + std::to_string(i + 1), coefficients.Get("out" + std::to_string(i)));

    const std::vector<float> response = ImpulseResponse(section);
    for (const double frequency : {0.0, 0.1, 0.2, 0.8})
        EXPECT_NEAR(GainOf(response, frequency) / GainOfOneSection(frequency, 0.2, 2), 1, 0.005) << frequency;
}

TEST_F(Filters, NoResonanceSpoilsTheState)
{
    CodeRunner filter = LowPass(0.3f, 0);
    filter.Set("in0", 1);
    filter.Set("in2", {0, -1, NAN, 1e-30f});
    filter.Run(100);
    filter.Set("in2", 0.7f);
    filter.Run(200);
    EXPECT_THAT(filter.Get("out0"), Each(FloatNear(1, 1e-3f)));
}

TEST_F(Filters, ASilentFilterNeverReachesDenormalNumbers)
{
    for (const float cutoff : {0.05f, 0.3f, 0.5f, 0.7f}) {
        CodeRunner filter = LowPass(cutoff, 0.7f);
        for (const float sample : ImpulseResponse(filter))
            ASSERT_NE(std::fpclassify(sample), FP_SUBNORMAL) << cutoff;
    }
}

} // namespace
