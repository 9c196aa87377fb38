#include "component_runner.h"
#include "support/sound/spectrum.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <random>

namespace {

using testing::ElementsAre;

using Oscillators = ComponentRunner;

TEST_F(Oscillators, TheSineFollowsFrequencyAndPhase)
{
    constexpr double kFrequency = 1 / 64.0, kPhase = 0.1;
    CodeRunner sine = Start(Kind::Sine);
    sine.Set("in0", 2 * kFrequency);
    sine.Set("in1", kPhase);
    const std::vector<float> samples = Record(sine, 200);
    for (int i = 0; i < std::ssize(samples); ++i)
        ASSERT_NEAR(samples[i], std::sin(2 * std::numbers::pi * (kFrequency * i + kPhase)), 1e-4) << i;
}

TEST_F(Oscillators, TheRampWrapsAndARisingEdgeRestartsOneLane)
{
    CodeRunner ramp = Start(Kind::Ramp);
    ramp.Set("in0", 0.5);
    EXPECT_THAT(Record(ramp, 6), ElementsAre(0, 0.25, 0.5, 0.75, 0, 0.25));

    SetMask(ramp, "in1", 2, true);
    ramp.Run();
    EXPECT_THAT(ramp.Get("out0"), ElementsAre(0.5, 0.5, 0, 0.5));
    ramp.Run();
    EXPECT_THAT(ramp.Get("out0"), ElementsAre(0.75, 0.75, 0.25, 0.75));
}

TEST_F(Oscillators, TheWavetablesGiveTheirPartialsAndNoMore)
{
    constexpr double kFrequency = 0.0371; // 13 harmonics fit, and those that fold back fall between them
    const auto saw = [](int k) { return 1 / (1.84580 * k); };
    const auto triangle = [](int k) { return k % 2 / (1.23272 * k * k); };
    const struct {
        Kind kind;
        double input;
        std::function<double(int)> amplitude;
        int highest;
    } cases[] = {
        {Kind::Sawtooth, 2 * kFrequency, saw, 13},      {Kind::SawtoothHb, 2 * kFrequency, saw, 6},
        {Kind::SawtoothDb, 2 * kFrequency, saw, 26},    {Kind::SawtoothNi, kFrequency, saw, 13},
        {Kind::Triangle, 2 * kFrequency, triangle, 13},
    };
    for (const auto& [kind, input, amplitude, highest] : cases) {
        CodeRunner oscillator = Start(kind);
        oscillator.Set("in0", input);
        const std::vector<float> samples = Record(oscillator, 8192);
        for (int k = 1; k <= highest + 3; ++k)
            EXPECT_NEAR(AmplitudeAt(samples, k * kFrequency), k <= highest ? amplitude(k) : 0, 1e-4)
                << "harmonic " << k << " of kind " << static_cast<int>(kind);
    }
}

TEST_F(Oscillators, NoPartialOfTheTriangleFoldsBack)
{
    for (const double hertz : {1000, 2093, 5000, 15'000}) {
        const double frequency = hertz / 44'100;
        CodeRunner triangle = Start(Kind::Triangle);
        triangle.Set("in0", 2 * frequency);
        const std::vector<float> samples = Record(triangle, 8192);
        const double fundamental = AmplitudeAt(samples, frequency);
        EXPECT_GT(fundamental, 0.8) << hertz;
        for (int k = 0.5 / frequency + 1; k * frequency < 1; ++k)
            EXPECT_LT(20 * std::log10(AmplitudeAt(samples, k * frequency) / fundamental), -60) << hertz << ", " << k;
    }
}

TEST_F(Oscillators, OddInputsDoNotLeadOutOfTheTable)
{
    std::mt19937 random;
    const float odd[] = {0, 1, -1.5f, -1e30f, INFINITY, NAN};
    const auto draw = [&] { return odd[random() % std::size(odd)]; };
    for (const Kind kind : {Kind::Sine, Kind::Sawtooth, Kind::SawtoothHb, Kind::SawtoothDb, Kind::Triangle}) {
        CodeRunner oscillator = Start(kind);
        for (int sample = 0; sample < 500; ++sample) {
            oscillator.Set("in0", Lanes{draw(), draw(), draw(), draw()});
            oscillator.Set("in1", Lanes{draw(), draw(), draw(), draw()});
            SetMask(oscillator, "in2", sample % kLaneCount, sample % 7 == 0);
            oscillator.Run();
            const float most = kind == Kind::Sine ? 1 : INFINITY; // the others interpolate from afar
            for (const float value : oscillator.Get("out0"))
                ASSERT_FALSE(std::fabs(value) > most) << static_cast<int>(kind);
        }
    }
}

} // namespace
