#include "components/gui/displays/signal_displays.h"

#include "model/wiring/link.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/spectrum.h"
#include "support/sound/voice_patch.h"

#include <gmock/gmock.h>

#include <complex>
#include <numbers>

using namespace testing;

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

class SignalDisplays : public SchematicTest {
protected:
    Ingredient Showing(Kind kind, FloatArray values)
    {
        Probe& source = Probe::AddTo(*root, {}, {ConnectorType::FloatArray});
        source.floats = std::move(values);
        return Ingredient(source) >> root.Add(kind);
    }
    template <class Display>
    static FloatArray Shown(Ingredient display)
    {
        const std::span<const float> values = display.As<Display>().GetValues();
        return {values.begin(), values.end()};
    }
};

TEST_F(SignalDisplays, AWaveIsScaledToItsPeakOrItsMaximum)
{
    const auto wave = Showing(Kind::WaveDisplay, {0.5, -2, 1});
    EXPECT_THAT(Shown<CInstDispWave>(wave), ElementsAre(0.25, -1, 0.5));
    root.Add(Kind::Float).Holding(4) >> wave[1];
    EXPECT_THAT(Shown<CInstDispWave>(wave), ElementsAre(0.125, -0.5, 0.25));
    EXPECT_THAT(Shown<CInstDispWave>(Showing(Kind::WaveDisplay, {0, 0})), Each(0));
    EXPECT_THAT(Shown<CInstDispWave>(Showing(Kind::WaveDisplay, {})), IsEmpty());
}

TEST_F(SignalDisplays, TheSpectrumOfASineIsThatOfTheSumThatDefinesIt)
{
    constexpr int kTaken = 1024;
    FloatArray sine(1500);
    for (size_t i = 0; i < sine.size(); ++i)
        sine[i] = std::sin(kTurn * 1000 * i / 44'100);
    FloatArray expected(kTaken / 2);
    for (int bin = 0; bin < kTaken / 2; ++bin) {
        std::complex<double> sum;
        for (int i = 0; i < kTaken; ++i)
            sum += std::polar(1.0, -kTurn * bin * i / kTaken) * double{sine[i]};
        expected[bin] = std::log(std::abs(sum));
    }
    const auto [weakest, strongest] = std::ranges::minmax(expected);
    for (float& level : expected)
        level = (level - weakest) / (strongest - weakest);

    for (const Kind kind : {Kind::FftDisplay, Kind::FftDisplayLogged}) {
        const auto display = Showing(kind, sine);
        EXPECT_THAT(Shown<SpectrumDisplay>(display), Pointwise(FloatNear(1e-5f), expected));
        EXPECT_FLOAT_EQ(display.As<SpectrumDisplay>().GetPeakFrequency(), 23 * 44'100.0f / kTaken);
    }
    EXPECT_THAT(Shown<SpectrumDisplay>(Showing(Kind::FftDisplay, FloatArray(8, 0))), ElementsAre(0, 0, 0, 0));
    EXPECT_THAT(Shown<SpectrumDisplay>(Showing(Kind::FftDisplay, FloatArray(8, 1))), ElementsAre(1, 0, 0, 0));
    EXPECT_THAT(Shown<SpectrumDisplay>(Showing(Kind::FftDisplay, {1})), SizeIs(1024));
}

class Analyser : public SchematicTest {
protected:
    const FloatArray& Output(int out) { return *analyser->R2L_GetFloatArray(0, out); }
    void Recalc() { analyser->L2R_Trigger(synth.NewTriggerId(), 2); }

    VoicePatch patch{root};
    Ingredient count = patch.Int(4410);
    Ingredient analyser = count >> root.Add(Kind::SignalAnalyser)["NS"];
};

TEST_F(Analyser, RunsAVoiceFromItsStartWhileTheSameVoicePlaysOn)
{
    const auto sine = patch.Float(2 * 1000 / 44'100.0) >> root.Add(Kind::Sine);
    const auto voice = patch.Product(sine, patch.Envelope({.attack = 1, .decay = 1, .sustain = 0.5, .release = 1}));
    patch.Product(patch.voices[2], voice) >> patch.mix;
    voice >> analyser;
    root.Finish();
    patch.NoteOn(60);
    patch.Play(1000);

    Recalc();
    const FloatArray first = Output(0);
    ASSERT_EQ(first.size(), 4410);
    EXPECT_NEAR(AmplitudeAt(std::span(first).subspan(1000), 1000 / 44'100.0), 0.5, 0.001);
    EXPECT_THAT(Output(2), AllOf(SizeIs(4410), Each(Gt(0))));
    EXPECT_THAT(analyser->Out(1).GetString(0), AllOf(StartsWith("***** Init ***** \r\npush ebp"), HasSubstr("mulps")));
    Recalc();
    EXPECT_EQ(Output(0), first);

    // A voice that starts now finds its envelope where the sound has it.
    EXPECT_NEAR(AmplitudeAt(patch.Play(4410), 1000 / 44'100.0), 0.5, 0.001);
    patch.NoteOff(60);
    patch.NoteOn(62);
    patch.Play(1000);
    EXPECT_NEAR(AmplitudeAt(patch.Play(4410), 1000 / 44'100.0), 0.5, 0.001);

    VoicePatch::Set(count, -5);
    EXPECT_THAT(Output(0), SizeIs(1));
    root->Contents().DeleteInst(*voice);
    EXPECT_THAT(Output(0), ElementsAre(0));
}

TEST_F(Analyser, ACountThatDoublesInALoopFreezesEarly)
{
    Probe& probe = Probe::AddTo(*root, {ConnectorType::Int}, {});
    analyser >> Ingredient(probe);
    int longest = 0;
    probe.onTrigger = [&](int id) { longest = std::max(longest, probe.In(0).GetInt(id)); };
    const auto looped = root.Add(Kind::Int);
    analyser >> looped;
    analyser[2] >> looped;
    root->Contents().AddLink(looped->Out(0), analyser->In(1))->NotifyEnds();
    EXPECT_GT(longest, 1000);
    EXPECT_LE(longest, 1 << 17);
}

TEST_F(Analyser, WaitsWhenItIsAskedInTheMiddleOfACompile)
{
    struct Switching : WithConnectors<CInstDynBase2> {
        using WithConnectors::WithConnectors;
        void AllocateExtra(DataLayout&) override
        {
            if (std::exchange(switches, false))
                Out(0).ReLink(NewTriggerId());
        }
        bool switches = false;
    };
    const auto selector = AddOwn<Switching>(root, std::vector<ConnectorType>(), std::vector{ConnectorType::Poly});
    patch.voices[1] >> patch.mix;
    selector >> patch.mix;
    selector >> analyser;
    Probe& listener = (analyser >> Ingredient(Probe::AddTo(*root, {ConnectorType::FloatArray}, {}))).As<Probe>();

    listener.triggers = 0;
    selector.As<Switching>().switches = true;
    root.Finish();
    EXPECT_EQ(listener.triggers, 0);
    EXPECT_TRUE(WaitUntil([&] { return listener.triggers == 1; }));
    patch.NoteOn(60);
    EXPECT_THAT(patch.Play(1), ElementsAre(60));
}

TEST_F(SignalDisplays, APolyDisplayHandsOutTheStartOfAVoiceWhenThatHasEnded)
{
    const VoicePatch patch(root);
    const auto display = root.Add(Kind::PolyDisplay);
    patch.voices >> AddText(root, 1, "float one=1; movaps xmm0,out0; addps xmm0,one; movaps out0,xmm0;") >> display;
    display >> patch.mix;
    root.Finish();
    patch.NoteOn(60);
    EXPECT_EQ(patch.Play(600).back(), 600);
    EXPECT_EQ(display->R2L_GetGraph(0, 1), nullptr);
    patch.NoteOff(60);
    patch.Play(1);

    const FloatArray graph = *display->R2L_GetGraph(0, 1);
    ASSERT_EQ(graph.size(), 2048);
    EXPECT_THAT((FloatArray{graph[0], graph[511], graph[512], graph[513]}), ElementsAre(1, 512, 601, 0));
}

} // namespace
