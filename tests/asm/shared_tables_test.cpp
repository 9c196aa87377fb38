#include "asm/shared_tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <complex>
#include <numbers>

namespace {

/// The cosine (real) and sine (imaginary) content of one wave at one harmonic.
std::complex<double> Partial(std::span<const float> table, int wave, int harmonic)
{
    std::complex<double> sum;
    for (int i = 0; i < kWavetableWaveSize; ++i)
        sum += std::polar(1.0, 2 * std::numbers::pi * harmonic * i / kWavetableWaveSize) *
               double{table[wave * kWavetableWaveSize + i]};
    return sum;
}

TEST(SharedTables, PitchesAreEquallyTempered)
{
    EXPECT_EQ(PitchTable()[69], 440);
    EXPECT_NEAR(PitchTable()[0], 8.1758, 1e-4);
    EXPECT_NEAR(PitchTable()[60], 261.6256, 1e-4);
    EXPECT_NEAR(PitchTable()[127], 12543.854, 1e-3);
}

TEST(SharedTables, EachWaveHoldsItsHarmonicsAndNoMore)
{
    constexpr int kWave = 5;
    const double sawScale = Partial(SawWavetable(), kWave, 1).imag();
    const double triangleScale = Partial(TriangleWavetable(), kWave, 1).real();
    for (int k = 1; k <= 12; ++k) {
        const std::complex<double> saw(0, k <= kWave ? 1.0 / k : 0);
        const std::complex<double> triangle(k % 2 && k < 2 * kWave ? 1.0 / (k * k) : 0, 0);
        EXPECT_LT(std::abs(Partial(SawWavetable(), kWave, k) / sawScale - saw), 1e-6) << k;
        EXPECT_LT(std::abs(Partial(TriangleWavetable(), kWave, k) / triangleScale - triangle), 1e-6) << k;
    }
    EXPECT_FLOAT_EQ(std::ranges::max(SawWavetable()), 1);
    EXPECT_FLOAT_EQ(std::ranges::max(TriangleWavetable()), 1);
}

} // namespace
