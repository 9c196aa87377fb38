/// The stream components that need no mem, each against its formula.

#include "stream_bench.h"

#include "model/messages/midi_message.h"
#include "support/sound/voice_patch.h"

#include <cmath>
#include <numbers>

namespace {

using namespace testing;

constexpr double kTurn = 2 * std::numbers::pi;

class Streams : public StreamBench {};

TEST_F(Streams, ComparisonsGiveMasksAndGreaterHoldsForWhatIsNoNumber)
{
    constexpr uint32_t kTrue = ~0u;
    const std::pair<Kind, std::array<uint32_t, 4>> cases[] = {
        {Kind::StreamLess, {kTrue, 0, 0, 0}},
        {Kind::StreamLessOrEqual, {kTrue, kTrue, 0, 0}},
        {Kind::StreamGreater, {0, 0, kTrue, kTrue}},
        {Kind::MonoGreaterOrEqual, {0, kTrue, kTrue, kTrue}},
    };
    for (const auto& [kind, masks] : cases) {
        CodeRunner comparison = Start(kind);
        comparison.Set("in0", {1, 2, 3, NAN});
        comparison.Set("in1", 2);
        comparison.Run();
        EXPECT_THAT(comparison.Bits("out0"), ElementsAreArray(masks));
    }
}

TEST_F(Streams, DelayIsExactToTheSampleAndStartsAfreshWithANewLength)
{
    const Ingredient count = Count() >> root.Add(Kind::StreamDelay); // which doesn't delay
    const Ingredient delay = count >> root.Add(Kind::Delay), length = Give(delay["NS"], 3);
    Hear(delay);
    EXPECT_EQ(count->Out(0).GetType(), ConnectorType::Mono);

    int first = 0;
    for (const auto& [asked, given] : {std::pair{3, 3}, {-5, 1}, {500'000, 262'143}, {2, 2}}) {
        Set(length, asked);
        const Samples samples = Play(given + 10);
        for (int n = 0; n < std::ssize(samples); ++n)
            ASSERT_EQ(samples[n], n < given ? 0 : first + n - given) << asked;
        first += samples.size();
    }

    root.Finish();
    EXPECT_THAT(Play(4), ElementsAre(0, 0, 0, 1));
}

TEST_F(Streams, AnEchoThatComesRoundWithinABufferGetsOverANaN)
{
    const Ingredient count = Count(), ratio = count >> root.Add(Kind::StreamDivide); // 0/0, and then 1 for ever
    count >> ratio[1];
    const Ingredient sum = ratio >> root.Add(Kind::StreamAdd), delay = sum >> root.Add(Kind::Delay);
    const Ingredient half = delay >> root.Add(Kind::StreamMultiply);
    Give(delay["NS"], 7);
    Give(half[1], 0.5);
    half >> sum[1];
    Hear(sum);
    Play(15);
    EXPECT_THAT(Play(15), Each(Ge(1.5)));
}

TEST_F(Streams, AFeedbackLoopThroughOneSampleOfDelayIsWellDefined)
{
    const Ingredient sum = root.Add(Kind::Impulse) >> root.Add(Kind::StreamAdd);
    const Ingredient half = sum >> root.Add(Kind::DelayByOneSample) >> root.Add(Kind::StreamMultiply);
    Give(half[1], 0.5);
    half >> sum[1];
    Hear(sum);
    EXPECT_THAT(Play(5), ElementsAre(1, 0, 0.5, 0, 0.25)); // stage 1 reads the delay a sample late
}

TEST_F(Streams, LfosStepOnEveryFourthSample)
{
    const Ingredient ramp = root.Add(Kind::RampLfo), sine = root.Add(Kind::SineLfo);
    Give(ramp, 0.25);
    Give(sine["Freq"], 1.0 / 512);
    Give(sine["Phase"], 0.25);
    sine >> output[1];
    Hear(ramp);

    const auto [ramps, sines] = output.As<TestOutput>().PlayStereo(1024);
    for (int n = 0; n < 1024; ++n) {
        const int steps = n / 4 + 1;
        ASSERT_EQ(ramps[n], steps % 4 / 4.0) << n;
        ASSERT_NEAR(sines[n], std::cos(kTurn * steps * 4 / 512), 1e-4) << n;
    }
}

TEST_F(Streams, DoublesKeepWhatFloatsLoseAlsoWhenSeveralLinksAreAdded)
{
    const auto asDouble = [&](double number) {
        const Ingredient converter = root.Add(Kind::StreamToDouble);
        Give(converter, number);
        return converter;
    };
    const Ingredient product = root.Add(Kind::DoubleStreamMultiply), sum = root.Add(Kind::DoubleStreamAdd);
    const Ingredient difference = root.Add(Kind::DoubleStreamSubtract), large = asDouble(1e8);
    large >> product[0]; // two links
    Count() >> root.Add(Kind::StreamToDouble) >> product[0];
    asDouble(1) >> product[1];
    product >> sum[0];
    asDouble(0.5) >> sum[1];
    sum >> root.Add(Kind::DoubleRoundNearest) >> difference[0];
    large >> difference[1];

    const Ingredient lanes = Wire(difference >> root.Add(Kind::DoubleToStream), root.Add(Kind::Unpack));
    lanes[3] >> output[1];
    Hear(lanes);
    EXPECT_THAT(output.As<TestOutput>().PlayStereo(5), Each(ElementsAre(0, 2, 2, 4, 4))); // ties go to even
}

TEST_F(Streams, PackPutsEachInputInItsLane)
{
    const Ingredient pack = root.Add(Kind::Pack), unpack = pack >> root.Add(Kind::Unpack);
    for (int lane = 0; lane < 4; ++lane) {
        Give(pack[lane], lane + 1);
        const Ingredient weighted = unpack[lane] >> root.Add(Kind::StreamMultiply);
        Give(weighted[1], std::pow(10, lane));
        Hear(weighted);
    }
    EXPECT_THAT(Play(1), ElementsAre(4321));
}

TEST_F(Streams, DownSampleRunsACounterTwiceWhichOnlyItsTriggerResets)
{
    const Ingredient counter = root.Add(Kind::MonoCounter);
    Hear(counter >> root.Add(Kind::Downsample));
    EXPECT_THAT(Play(3), ElementsAre(1, 3, 5));
    root.Finish();
    EXPECT_THAT(Play(1), ElementsAre(7));
    Trigger(counter["Reset"]);
    EXPECT_THAT(Play(2), ElementsAre(1, 3));
}

TEST_F(Streams, ClockCyclesPassesItsInputAndAveragesFortyReadings)
{
    const Ingredient clock = Count() >> root.Add(Kind::ClockCycles);
    Hear(clock);
    Trigger(clock["Update"]);
    EXPECT_EQ(IntOf(clock, 1), 0);

    EXPECT_THAT(Play(3), ElementsAre(0, 1, 2));
    for (int reading = 0; reading < 20; ++reading)
        Trigger(clock["Update"]);
    const int half = IntOf(clock, 1);
    for (int reading = 0; reading < 20; ++reading)
        Trigger(clock["Update"]);
    EXPECT_NEAR(IntOf(clock, 1), 2 * half, 1);
}

TEST_F(Streams, ASignalAtAFrameInputIsNotTakenForAnAddress)
{
    const Ingredient matrix = root.Add(Kind::ModulationMatrix);
    Give(matrix[0], "0,0,0,1");
    Give(matrix[1], -1);
    const Ingredient player = root.Add(Kind::FrameToPoly), oscillator = root.Add(Kind::FramesTriangle);
    for (const Ingredient reader : {player, oscillator}) // as a file may have it
        root->Connect(*matrix->Outputs().back(), reader->In(0));
    Wire(oscillator >> root.Add(Kind::FrameToPoly), output[1]);
    Hear(player);
    EXPECT_THAT(output.As<TestOutput>().PlayStereo(300), Each(Each(0)));
}

// ---- In a poly section ----------------------------------------------------------------------------------------------

class PolyStreams : public SchematicTest {
protected:
    VoicePatch patch{root};
};

TEST_F(PolyStreams, EachVoiceHasFramesOfItsOwn)
{
    const Ingredient frequency = patch.Product(patch.voices["Pitch"], patch.Float(1.0f / 4096));
    frequency >> root.Add(Kind::PolyToFrame) >> root.Add(Kind::FramesSine) >> root.Add(Kind::FrameToPoly) >> patch.mix;
    root.Finish();
    const int notes[] = {16, 32, 48, 64, 80};
    for (const int note : notes)
        patch.NoteOn(note);

    // The first frame is computed when only its first frequency is known.
    const Samples samples = patch.Play(1024);
    for (int n = 256; n < 1024; ++n) {
        double expected = 0;
        for (const int note : notes)
            expected += std::sin(kTurn * (n - 255) * note / 4096);
        ASSERT_NEAR(samples[n], expected, 1e-5) << n;
    }
}

TEST_F(PolyStreams, FirstChannelHearsOneVoiceAndLeavesTheOthersWhole)
{
    const Ingredient shared = patch.Product(patch.voices["Pitch"], patch.Float(1));
    root->Contents().DeleteLink(*patch.output->In(0).Links().front());
    shared >> root.Add(Kind::FirstChannelPolyToMono) >> patch.output[0];
    shared >> patch.mix >> patch.output[1];
    root.Finish();
    EXPECT_THAT(patch.Play(1), ElementsAre(0));

    for (const int note : {1, 2, 4, 8, 16})
        patch.NoteOn(note);
    const auto [first, all] = patch.output.As<TestOutput>().PlayStereo(2);
    EXPECT_EQ(first.back(), 1);
    EXPECT_EQ(all.back(), 31);
}

TEST_F(PolyStreams, ADelayOutlastsAChangeOfRoutingButNoCompile)
{
    const Ingredient delay = root.Add(Kind::Delay);
    root->Connect(patch.voices["Pitch"].Output(), delay->In(0));
    patch.Int(4) >> delay["NS"];
    patch.Product(delay, patch.Float(1)) >> patch.mix;
    root->Connect(patch.voices["Vel"].Output(), patch.mix->In(0));
    root.Finish();
    patch.NoteOn(60);
    EXPECT_THAT(patch.Play(7), ElementsAre(1, 1, 1, 1, 1, 61, 61));

    patch.mix->L2R_ReLink(synth.NewTriggerId(), 0);
    EXPECT_THAT(patch.Play(4), Each(61));
    root.Finish();
    patch.NoteOn(60);
    EXPECT_THAT(patch.Play(4), Each(1));
}

TEST_F(PolyStreams, AnImpulseStartsOneVoiceOfItsOwnAtATime)
{
    const Ingredient impulse = root.Add(Kind::Impulse);
    patch.Product(patch.voices["Vel"], patch.Float(0)) >> patch.mix;
    impulse >> patch.mix;
    root.Finish();
    for (int round = 0; round < 2; ++round) {
        impulse->L2R_Trigger(synth.NewTriggerId(), 0);
        impulse->L2R_Trigger(synth.NewTriggerId(), 0);
        EXPECT_THAT(patch.Play(3), ElementsAre(1, 0, 0));
        EXPECT_FALSE(patch.HasProcesses());
    }
}

TEST_F(PolyStreams, FilterLayerTagsAVoiceWithTheFirstLayerThatHoldsIt)
{
    root->Contents().DeleteLink(*patch.voices->In(0).Links().front());
    const Ingredient layers = patch.allocator >> root.Add(Kind::VoiceFilterLayer);
    layers >> patch.voices;
    patch.voices[5] >> patch.mix;
    for (const auto& [input, list] :
         {std::pair{"LoKey", "20,20,60"}, {"HiKey", "59,59"}, {"HiVel", "63"}, {"Tags", "10,20"}})
        root.Add(Kind::String).Holding(list) >> layers[input];
    root.Finish();

    const std::tuple<int16_t, int16_t, float> cases[] = {{59, 63, 10}, {20, 64, 20}, {60, 1, 2}, {19, 100, -1}};
    for (const auto& [key, velocity, tag] : cases) {
        patch.allocator->L2R_Midi(synth.NewTriggerId(), {MidiMessage::kNoteOn, 1, key, velocity}, 0);
        EXPECT_THAT(patch.Play(1), ElementsAre(tag)) << key;
        synth.Compile();
        patch.Play(1);
        EXPECT_THAT(patch.Play(1), ElementsAre(tag)) << "an edit has ended " << key;
        patch.NoteOff(key);
        patch.Play(1);
    }
}

} // namespace
