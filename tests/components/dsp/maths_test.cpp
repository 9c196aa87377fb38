#include "component_runner.h"
#include "model/synth.h"
#include "support/probe.h"
#include "support/sound/spectrum.h"

#include <gmock/gmock.h>

#include <climits>
#include <cmath>

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

using Maths = ComponentRunner;

TEST_F(Maths, OperatorsWorkLaneByLane)
{
    const std::pair<Kind, Lanes> cases[] = {
        {Kind::StreamAdd, {4, 1, 1, -6}},      {Kind::StreamSubtract, {-2, 3, 1, 2}},
        {Kind::StreamMultiply, {3, -2, 0, 8}}, {Kind::StreamDivide, {1 / 3.0f, -2, INFINITY, 0.5}},
        {Kind::StreamMax, {3, 2, 1, -2}},      {Kind::StreamMin, {1, -1, 0, -4}},
    };
    for (const auto& [kind, expected] : cases) {
        CodeRunner runner = Start(kind);
        runner.Set("in0", {1, 2, 1, -2});
        runner.Set("in1", {3, -1, 0, -4});
        runner.Run();
        EXPECT_EQ(runner.Get("out0"), expected) << static_cast<int>(kind);
    }
}

TEST_F(Maths, FunctionsHaveTheirValues)
{
    const std::pair<Kind, Lanes> cases[] = {
        {Kind::PolySine, {0.38268f, 0.70711f, -0.70711f, 0.99999f}},
        {Kind::PolyCosine, {0.92388f, 0.70711f, 0.70711f, 0.00471f}},
        {Kind::PolyTangent, {0, -1, -1, 1}},
        {Kind::PolyInvert, {4, 2, -2, 0.25f}},
    };
    for (const auto& [kind, expected] : cases) {
        CodeRunner runner = Start(kind);
        runner.Set("in0", {0.25, 0.5, -0.5, 4});
        runner.Run();
        const float precision = kind == Kind::PolyInvert ? 2e-3f : 1e-4f;
        EXPECT_THAT(runner.Get("out0"), Pointwise(FloatNear(precision), expected)) << static_cast<int>(kind);
    }
}

TEST_F(Maths, TheTableSineHoldsForFourSamples)
{
    CodeRunner sine = Start(Kind::PolySine);
    sine.Run();
    sine.Set("in0", 0.5);
    EXPECT_THAT(Record(sine, 4), ElementsAre(0, 0, 0, FloatNear(0.70711f, 1e-5f)));
}

TEST_F(Maths, PitchesAreInTuneAtEverySampleRate)
{
    CodeRunner converter = Start(Kind::PitchToFreq);
    for (const int rate : {44'100, 96'000}) {
        synth.SetSampleRate(rate);
        CSynth other(GetComponentFactory()); // has a rate of its own
        Recipe(other).Add(Kind::PitchToFreq);

        for (float note = 24; note <= 120; note += 0.5f) {
            converter.Set("in0", note);
            const double cyclesPerSample = Record(converter, 1)[0] / 2;
            EXPECT_NEAR(1200 * std::log2(cyclesPerSample / FrequencyOfNote(note, rate)), 0, 0.2) << note;
        }
    }
}

TEST_F(Maths, ConversionsRoundToTheNearest)
{
    CodeRunner toInt = Start(Kind::PolyToPolyInt), toFloat = Start(Kind::PolyIntToPoly);
    toInt.Set("in0", {2.5f, 3.5f, -1.5f, 3e9f});
    toInt.Run();
    EXPECT_THAT(toInt.Bits("out0"), ElementsAre(2, 4, -2, INT_MIN));

    std::ranges::copy(std::array{16'777'217, -3, 0, 7}, toFloat.Bits("in0").begin());
    toFloat.Run();
    EXPECT_THAT(toFloat.Get("out0"), ElementsAre(16'777'216, -3, 0, 7));
}

TEST_F(Maths, EachIntToPolyIntFollowsItsOwnInput)
{
    Probe& source = Probe::AddTo(*root, {}, {ConnectorType::Int});
    CodeRunner linked = RunnerOf(*(Ingredient(source) >> root.Add(Kind::IntToPolyInt)));
    CodeRunner unlinked = Start(Kind::IntToPolyInt);

    source.integer = 42;
    source.Out(0).SendTrigger(source.NewTriggerId());
    linked.Run();
    unlinked.Run();
    EXPECT_THAT(linked.Bits("out0"), Each(42));
    EXPECT_THAT(unlinked.Bits("out0"), Each(0));
}

} // namespace
