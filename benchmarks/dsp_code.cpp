/// A filter and an oscillator in the DSP code language, against the same in C++ with SSE intrinsics. This file is
/// compiled with -O3. Both sides work on four lanes and keep lane 0 of every sample.

#include "ratios.h"

#include "asm/assembler.h"
#include "asm/running/code_runner.h"
#include "code/dsp/compiler.h"

#include <benchmark/benchmark.h>

#include <bit>
#include <emmintrin.h>

namespace {

using Buffer = std::array<float, 512>;

// The input changes its sign with every sample, so that no product can be moved out of the loop.
constexpr const char* kBiquadText = R"(
    streamout y;
    float x = 0.5, x1, x2, y1, y2;
    float b0 = 0.2, b1 = 0.4, b2 = 0.1, a1 = -0.4, a2 = 0.2;
    x = 0 - x;
    y = b0*x + b1*x1 + b2*x2 - a1*y1 - a2*y2;
    x2 = x1; x1 = x; y2 = y1; y1 = y;
)";

struct Biquad {
    __m128 x = _mm_set1_ps(0.5f), x1{}, x2{}, y1{}, y2{};
    __m128 b0 = _mm_set1_ps(0.2f), b1 = _mm_set1_ps(0.4f), b2 = _mm_set1_ps(0.1f);
    __m128 a1 = _mm_set1_ps(-0.4f), a2 = _mm_set1_ps(0.2f);

    __m128 Next()
    {
        x = _mm_sub_ps(_mm_setzero_ps(), x);
        __m128 y = _mm_add_ps(_mm_add_ps(_mm_mul_ps(b0, x), _mm_mul_ps(b1, x1)), _mm_mul_ps(b2, x2));
        y = _mm_sub_ps(_mm_sub_ps(y, _mm_mul_ps(a1, y1)), _mm_mul_ps(a2, y2));
        x2 = x1, x1 = x, y2 = y1, y1 = y;
        return y;
    }
};

constexpr const char* kOscillatorText = R"(
    streamout y;
    float phase, step = 0.01;
    phase = phase + step;
    phase = phase - (phase >= 1) & 1;
    y = sin1(phase);
)";

struct Oscillator {
    __m128 phase{}, step = _mm_set1_ps(0.01f);
    const float* table = SineTable().data();

    __m128 Next()
    {
        const __m128 one = _mm_set1_ps(1);
        phase = _mm_add_ps(phase, step);
        phase = _mm_sub_ps(phase, _mm_and_ps(_mm_cmpge_ps(phase, one), one));

        const __m128i rounded = _mm_cvtps_epi32(_mm_mul_ps(phase, _mm_set1_ps(kSineTableSize)));
        const __m128i wrapped = _mm_and_si128(rounded, _mm_set1_epi32(kSineTableSize - 1));
        const auto index = std::bit_cast<std::array<int, 4>>(wrapped);
        return _mm_setr_ps(table[index[0]], table[index[1]], table[index[2]], table[index[3]]);
    }
};

template <class Unit>
void Render(Unit& unit, Buffer& buffer)
{
    Unit local = unit;
    for (float& sample : buffer) {
        __m128 lanes = local.Next();
        asm volatile("" : "+x"(lanes)); // all four lanes count as used
        sample = _mm_cvtss_f32(lanes);
    }
    unit = local;
}

template <class Unit>
void Intrinsics(benchmark::State& state)
{
    Unit unit;
    Buffer buffer;
    for (auto _ : state) {
        benchmark::DoNotOptimize(unit);
        Render(unit, buffer);
        benchmark::DoNotOptimize(buffer);
    }
}

template <class Unit>
void DspCode(benchmark::State& state, const char* text, Unit twin)
{
    CodeRunner runner(*AssembleAsmCode(CompileEasyCode(text).text).code);
    Buffer buffer, expected;
    runner.Render("y", buffer);
    Render(twin, expected);
    if (buffer != expected)
        return state.SkipWithError("the two versions sound different");
    for (auto _ : state)
        runner.Render("y", buffer);
}

BENCHMARK_CAPTURE(DspCode, biquad, kBiquadText, Biquad());
BENCHMARK(Intrinsics<Biquad>);
const Ratio biquad("a biquad in DSP code, against C++ with intrinsics", "DspCode/biquad", "Intrinsics<Biquad>");

BENCHMARK_CAPTURE(DspCode, oscillator, kOscillatorText, Oscillator());
BENCHMARK(Intrinsics<Oscillator>);
const Ratio oscillator("a sine oscillator in DSP code, against C++ with intrinsics", "DspCode/oscillator",
                       "Intrinsics<Oscillator>");

} // namespace
