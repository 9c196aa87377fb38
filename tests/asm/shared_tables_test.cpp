/*
 * Checks the shared pitch table and wavetables by their content, then how the wavetables are kept
 * in files. Waves are judged by their harmonics, which Partial extracts one at a time. The file
 * tests compare what a load returns with what lies in the folder afterwards.
 */
#include "asm/tables/shared_tables.h"

#include "asm/tables/wavetable_files.h"
#include "platform/files/files.h"
#include "support/fixtures.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <complex>
#include <numbers>

namespace {

/// The cosine (real) and sine (imaginary) content of one wave at one harmonic.
std::complex<double> Partial(std::span<const float> table, int wave, int harmonic)
{
    // One term of a Fourier transform, left unscaled. The sum grows with the size of the wave, so
    // callers compare ratios of two harmonics.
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
    const std::vector<float> saws = LoadSawWavetableFile(""), triangles = LoadTriWavetableFile("");
    constexpr int kWave = 5;
    // Dividing by the first harmonic removes the table's overall scale and sign.
    const double sawScale = Partial(saws, kWave, 1).imag();
    const double triangleScale = Partial(triangles, kWave, 1).real();
    // Wave 5 of the saw has harmonics 1 to 5 at 1/k. The triangle has as many, but odd ones only:
    // 1, 3, 5, 7 and 9 at 1/k². Going on to 12 shows that nothing lies above them.
    for (int k = 1; k <= 12; ++k) {
        const std::complex<double> saw(0, k <= kWave ? 1.0 / k : 0);
        const std::complex<double> triangle(k % 2 && k < 2 * kWave ? 1.0 / (k * k) : 0, 0);
        EXPECT_LT(std::abs(Partial(saws, kWave, k) / sawScale - saw), 1e-6) << k;
        EXPECT_LT(std::abs(Partial(triangles, kWave, k) / triangleScale - triangle), 1e-6) << k;
    }
    EXPECT_FLOAT_EQ(std::ranges::max(saws), 1);
    EXPECT_FLOAT_EQ(std::ranges::max(triangles), 1);
}

Bytes BytesOf(std::span<const float> table)
{
    const auto* first = reinterpret_cast<const uint8_t*>(table.data());
    return {first, first + table.size_bytes()};
}

TEST(WavetableFiles, AreWrittenAndThenRead)
{
    const ScratchFolder folder;
    std::vector<float> table = LoadTriWavetableFile(folder.Path());
    EXPECT_TRUE(ReadFile(folder / "tri2KtableVL.dat") == BytesOf(table));

    // One altered sample proves that the second load takes the table from the file and doesn't
    // compute it again.
    table[7] = 0.25f;
    WriteFile(folder / "tri2KtableVL.dat", BytesOf(table));
    EXPECT_TRUE(LoadTriWavetableFile(folder.Path()) == table);
}

TEST(WavetableFiles, AreReplacedWhenDamaged)
{
    const ScratchFolder folder;
    const Bytes good = BytesOf(LoadSawWavetableFile(""));
    // One float too few, then the right size with nothing but zeros.
    const Bytes cutShort(good.begin(), good.end() - 4), zeros(good.size());
    Bytes withNan = good;
    // Four bytes of 0xFF make the last float a NaN. Comparing bytes below avoids float comparison,
    // in which a NaN differs even from itself.
    std::fill_n(withNan.end() - 4, 4, 0xFF);

    for (const Bytes& damaged : {cutShort, zeros, withNan}) {
        WriteFile(folder / "saw2KtableVL.dat", damaged);
        EXPECT_TRUE(BytesOf(LoadSawWavetableFile(folder.Path())) == good);
        EXPECT_TRUE(ReadFile(folder / "saw2KtableVL.dat") == good);
    }
}

TEST(WavetableFiles, NeedNoFolderThatCanBeWritten)
{
    // No file can be created in /proc, so the table has to be returned even though saving it
    // fails.
    EXPECT_TRUE(LoadSawWavetableFile("/proc") == LoadSawWavetableFile(""));
}

} // namespace
