#include "components/dsp/maths/fft.h"

#include <gmock/gmock.h>

#include <complex>
#include <numbers>
#include <random>

namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

TEST(Fft, FollowsItsDefinitionAndIsUndoneByItsInverse)
{
    std::mt19937 random(1);
    for (const size_t count : {1, 2, 8, 256}) {
        std::vector<double> real(count), imaginary(count);
        for (auto* parts : {&real, &imaginary})
            std::ranges::generate(*parts, [&] { return std::uniform_real_distribution(-1.0, 1.0)(random); });

        std::vector<double> x = real, y = imaginary;
        ComplexFFT(FftDirection::Forward, x, y);
        for (size_t bin = 0; bin < count; ++bin) {
            std::complex<double> sum;
            for (size_t j = 0; j < count; ++j)
                sum += std::complex(real[j], imaginary[j]) * std::polar(1.0, -2 * std::numbers::pi * j * bin / count);
            ASSERT_LT(std::abs(sum / double(count) - std::complex(x[bin], y[bin])), 1e-12) << bin << " of " << count;
        }

        ComplexFFT(FftDirection::Inverse, x, y);
        EXPECT_THAT(x, Pointwise(DoubleNear(1e-12), real));
        EXPECT_THAT(y, Pointwise(DoubleNear(1e-12), imaginary));
    }
}

TEST(Fft, OfThousandsOfPointsIsRightToo)
{
    std::vector<double> real(1 << 14), imaginary(real.size());
    real[1] = real.size();
    ComplexFFT(FftDirection::Forward, real, imaginary);
    for (size_t bin = 0; bin < real.size(); ++bin) {
        const std::complex turn = std::polar(1.0, -2 * std::numbers::pi * bin / real.size());
        ASSERT_LT(std::abs(turn - std::complex(real[bin], imaginary[bin])), 1e-9) << bin;
    }
}

TEST(Fft, GivesUnscaledMagnitudesAndPhasesInDegrees)
{
    std::vector<float> values{-1, 0, -1, -2}, phases(4); // a sine, lowered by 1
    MagnitudePhaseSpectrum(values, phases);
    EXPECT_THAT(values, Pointwise(FloatNear(1e-6), {4, 2, 0, 2}));
    EXPECT_THAT(phases, Pointwise(FloatNear(1e-4), {180, 90, 0, -90}));

    values = {1, 10, 10, 0};
    EXPECT_EQ(ArrayArgMax(values), 1);
    ToDecibels(values);
    EXPECT_THAT(values, ElementsAre(0, 20, 20, -INFINITY));
}

} // namespace
