#include "stream_fixture.h"

#include "catalogue/symbol.h"

#include <thread>

using namespace testing;

namespace {

enum SourceOutput { kFrequency, kPitch, kVelocity, kGate, kTriggerCounter, kVoiceTag };

class PolyStreams : public StreamTest {
protected:
    PolyStreams()
    {
        allocator >> source;
        sum >> out;
    }

    /// Plays the given output of the source, for as long as an envelope lasts.
    void PlayUnderEnvelope(int output)
    {
        const auto pass = Text(2, kCopy);
        source[output] >> pass >> sum;
        AddOwn<TestEnvelope>(root) >> pass[1];
        root.Finish();
    }

    Ingredient allocator = AddOwn<TestAllocator>(root);
    TestAllocator& keys = allocator.As<TestAllocator>();
    Ingredient source = root.Add(Kind::VoicesToPoly);
    Ingredient sum = root.Add(Kind::PolyToMono);
};

TEST_F(PolyStreams, TheSourceTellsWhatEachLanePlays)
{
    const std::pair<int, float> expected[] = {
        {kFrequency, 440.0f / 22'050}, {kPitch, 69}, {kVelocity, 100.0f / 127}, {kTriggerCounter, 1}, {kVoiceTag, 3}};
    for (const auto& [output, value] : expected) {
        source[output] >> sum;
        root.Finish();
        EXPECT_EQ(Play(1), Samples{0}) << output;
        keys.New(69, 100, 3);
        EXPECT_THAT(Play(2), Each(FloatEq(value))) << output;
        root->Contents().DeleteLink(*sum->In(0).Links().front());
    }
}

TEST_F(PolyStreams, ASumSaysThatItIsSilentForLackOfVoices)
{
    root.Add(Kind::Sine) >> sum;
    root.Finish();
    EXPECT_THAT(sum->GetHelp(), StartsWith("Silent"));
    source[kPitch] >> sum;
    root.Finish();
    EXPECT_EQ(sum->GetHelp(), sum->GetSymbol().GetHelp());
}

TEST_F(PolyStreams, TheGateIsOpenWhileTheKeyIsDown)
{
    const auto level = Text(2, "float one=1; movaps xmm0,in0; andps xmm0,one; addps xmm0,one; movaps out0,xmm0;");
    Force(source[kGate], level) >> sum;
    AddOwn<TestEnvelope>(root) >> level[1];
    root.Finish();
    keys.New(60);
    EXPECT_EQ(Play(1), Samples{2});
    keys.Release(60);
    EXPECT_EQ(Play(1), Samples{1});
}

TEST_F(PolyStreams, VoicesFillGapsFirstAndLeaveNoProcessBehind)
{
    PlayUnderEnvelope(kPitch);
    for (const int note : {1, 2, 4, 8, 16})
        keys.New(note);
    EXPECT_EQ(Play(1), Samples{31});
    EXPECT_THAT(TextOf(source), StartsWith("Sound Processes = 2\n\n***** Process 1 : Notes = 4 ****\n\n"
                                           "Channel 1 midi=1 note=On tag=0.000000 channel=Used releases=1\n"));
    keys.Release(2);
    EXPECT_EQ(Play(3), (Samples{31, 31, 31}));
    EXPECT_THAT(keys.ended, IsEmpty());
    Play(1);
    EXPECT_THAT(keys.ended, ElementsAre(2));
    EXPECT_EQ(Play(1), Samples{29});

    keys.New(32);
    EXPECT_THAT(TextOf(source), HasSubstr("Channel 2 midi=32"));
    Play(1);
    for (const int note : {1, 4, 8, 16, 32})
        keys.Release(note);
    Play(4);
    EXPECT_EQ(Play(1), Samples{0});
    EXPECT_EQ(TextOf(source), "No Sound Processes");
    EXPECT_THAT(keys.ended, UnorderedElementsAre(1, 2, 4, 8, 16, 32));
}

TEST_F(PolyStreams, ANewVoiceStartsAfreshAndLeavesItsNeighboursAlone)
{
    // Counts up from its pitch, in a double.
    source[kPitch] >> Text(1, "float a[2]; float one=1;"
                              "stage 0; movaps xmm0,in0; movaps a,xmm0; stage 1;"
                              "dfld total[0]; fld one[0]; fadd; dfstp total[0]; dfld total[0]; fstp out0[0];"
                              "dfld total[2]; fld one[1]; fadd; dfstp total[2]; dfld total[2]; fstp out0[1];"
                              "movaps xmm0,a; addps xmm0,out0; movaps out0,xmm0;") >>
        sum;
    root.Finish();
    keys.New(100);
    EXPECT_EQ(Play(2), (Samples{101, 102}));
    keys.New(20);
    EXPECT_EQ(Play(2), (Samples{103 + 21, 104 + 22}));
}

TEST_F(PolyStreams, AVoiceThatGivesANaNEndsAndLeavesTheOthersAlone)
{
    const auto ratio = root.Add(Kind::StreamDivide); // 0 / 0 for the voice tag 0
    const auto size = Text(1, "int mask=2147483647; movaps xmm0,in0; andps xmm0,mask; movaps out0,xmm0;");
    source[kVoiceTag] >> size >> ratio >> Text(1, kCopy) >> sum;
    source[kVoiceTag] >> ratio[1];
    root.Finish();
    keys.New(60, 100, 1);
    EXPECT_EQ(Play(1), Samples{1});
    keys.New(61, 100, 0);
    EXPECT_EQ(Play(1), Samples{0});
    EXPECT_EQ(Play(2), (Samples{1, 1}));
    EXPECT_THAT(keys.ended, ElementsAre(61));
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr(ratio->GetName())));
}

TEST_F(PolyStreams, EachVoiceHasItsOwnNoise)
{
    source >> Text(1, "float noise[1]=rand(1,2); movaps xmm0,noise; movaps out0,xmm0;") >> sum;
    root.Finish();
    keys.New(1);
    const float first = Play(1)[0];
    std::this_thread::sleep_for(std::chrono::milliseconds(2)); // those of one millisecond may share it
    keys.New(2);
    EXPECT_NE(Play(1)[0], 2 * first);
}

TEST_F(PolyStreams, TheCounterStartsWithTheVoice)
{
    source >> Text(1, "mov eax,ecx; mov out0[0],eax; fild out0[0]; fstp out0[0];") >> sum;
    root.Finish();
    Play(77);
    keys.New(60);
    EXPECT_EQ(Play(3), (Samples{0, 1, 2}));
    keys.New(61); // into the same process
    EXPECT_EQ(Play(2), (Samples{0, 1}));
}

TEST_F(PolyStreams, AControlFeedsMonoAndPolyAtOnce)
{
    const Knob knob(root, 2);
    const auto poly = Text(2, kMultiply), mono = Text(2, kAdd);
    source[kPitch] >> poly >> sum;
    knob >> poly[1];
    knob >> mono >> out[1];
    Text(0, kCounter) >> mono[1];
    root.Finish();
    keys.New(10);
    EXPECT_THAT(PlayStereo(1), ElementsAre(Samples{20}, Samples{3}));
    knob.Turn(5);
    for (const int note : {1, 2, 3, 4}) // the last needs a new process
        keys.New(note);
    EXPECT_THAT(PlayStereo(1), ElementsAre(Samples{100}, Samples{7}));
}

TEST_F(PolyStreams, LeftAndRightShareTheirSectionSampleForSample)
{
    const auto counter = Text(1, kCounter), right = root.Add(Kind::PolyToMono);
    const auto unheard = root.Add(Kind::PolyToMono);
    counter >> unheard; // found first
    counter >> right >> out[1];
    source >> counter >> sum;
    root.Finish();
    keys.New(60);
    EXPECT_THAT(PlayStereo(3), Each(Samples{1, 2, 3}));
    EXPECT_THAT(TextOf(sum, 1), AllOf(StartsWith("Data Size=4336\r\n***** Init"), HasSubstr("addps")));
}

TEST_F(PolyStreams, ASumThatFeedsItsOwnSectionIsSilentThere)
{
    const auto add = Text(2, kAdd);
    source[kPitch] >> add >> sum;
    root->Connect(sum->Out(0), add->In(1)); // as a file may have it
    root.Finish();
    keys.New(60);
    EXPECT_EQ(Play(2), (Samples{60, 60}));
}

TEST_F(PolyStreams, AnAttackCountsAlwaysAndAnUpdateOnlyAfterARelease)
{
    PlayUnderEnvelope(kTriggerCounter);
    keys.New(60);
    keys.Update(60, 61, 100);
    EXPECT_EQ(Play(1), Samples{1});
    keys.Attack(60, 62);
    EXPECT_EQ(Play(1), Samples{2});
    keys.Release(60);
    Play(2);
    keys.Update(60, 63, 100);
    EXPECT_THAT(Play(20), Each(3));
    EXPECT_THAT(keys.ended, IsEmpty());
}

TEST_F(PolyStreams, AVoiceThatEndedUnnoticedCanBePlayedAgain)
{
    PlayUnderEnvelope(kPitch);
    keys.New(60);
    keys.Release(60);
    Samples left(8), right(8);
    out.As<TestOutput>().Render(left, right); // the event loop doesn't turn
    keys.Attack(60, 61);
    Play(8);
    EXPECT_EQ(Play(1), Samples{61});
    EXPECT_THAT(keys.ended, IsEmpty());
}

TEST_F(PolyStreams, EachAllocatorHearsOfItsOwnVoices)
{
    const auto second = AddOwn<TestAllocator>(root);
    second >> source;
    source >> sum;
    root.Finish();
    keys.New(60);
    second.As<TestAllocator>().New(70);
    second.As<TestAllocator>().Release(70);
    Play(1);
    EXPECT_THAT(second.As<TestAllocator>().ended, ElementsAre(70));
    EXPECT_THAT(keys.ended, IsEmpty());
    root.Finish();
    EXPECT_THAT(keys.ended, ElementsAre(60));
}

TEST_F(PolyStreams, NoNoteHangsWhenItsAllocatorOrItsLinkGoes)
{
    const Recipe wire = root.Module(); // the source hears nothing of the links beyond it
    wire.Input(ConnectorType::Voices) >> wire.Output(ConnectorType::Voices);
    const auto second = root.Add(Kind::MidiToVoices);
    second >> wire >> source;
    PlayUnderEnvelope(kPitch);
    keys.New(60);
    second->L2R_Midi(synth.NewTriggerId(), {MidiMessage::kNoteOn, 1, 7, 100}, 0);
    EXPECT_EQ(Play(1), Samples{67});
    root->Contents().DeleteInst(*second);
    Play(4);
    EXPECT_EQ(Play(1), Samples{60});
    root->Contents().DeleteLink(*allocator->Out(0).Links().front()); // other links still lead to the source
    synth.Compile();
    Play(4);
    EXPECT_EQ(TextOf(source), "No Sound Processes");
}

TEST_F(PolyStreams, AVoiceWithoutALaneEndsWhenItIsReleased)
{
    source[kVelocity] >> sum;
    root.Finish();
    constexpr int kMostVoices = 4000;
    for (int tag = 1; tag <= kMostVoices + 1; ++tag)
        keys.New(tag);
    keys.Release(kMostVoices + 1);
    EXPECT_EQ(Play(1), Samples{kMostVoices});
    EXPECT_THAT(keys.ended, ElementsAre(kMostVoices + 1));
}

TEST_F(PolyStreams, OnlyTheEnvelopeThatIsSelectedHoldsAVoice)
{
    const auto selector = AddOwn<TestSelector>(root), pass = Text(2, kCopy);
    AddOwn<TestEnvelope>(root) >> selector >> pass >> sum;
    AddOwn<TestEnvelope>(root) >> selector[1];
    source >> pass[1];
    root.Finish();
    keys.New(60);
    keys.Release(60);
    EXPECT_EQ(Play(2), (Samples{1, 1})) << "the shortest note is heard for a buffer";
    EXPECT_EQ(Play(2), (Samples{4, 4.125}));
    selector.As<TestSelector>().Select(1);
    EXPECT_EQ(Play(3), (Samples{4, 4.125, 4.25}));
    EXPECT_THAT(keys.ended, IsEmpty());
    Play(1);
    EXPECT_THAT(keys.ended, ElementsAre(60));
}

TEST_F(PolyStreams, DoubleOutputsHaveWideSlotsAndFollowTheirLinks)
{
    struct Widen : CInstDynBase2 {
        explicit Widen(const Placement& placement) : CInstDynBase2(placement)
        {
            Recompile("stage 0; fld in0[0]; dfstp out0[0]; fld in0[1]; dfstp out0[2];");
        }
    };
    const Ingredient widen(*root->Contents().AddInst(std::make_unique<Widen>(PlacementIn(root, Kind::StreamToDouble))));
    const auto narrow = Text(1, "dfld in0[0]; fstp out0[0]; dfld in0[2]; fstp out0[1];");
    source[kVelocity] >> widen;
    root->Connect(widen->Out(0), narrow->In(0));
    narrow >> sum;
    root.Finish();
    keys.New(1, 100);
    keys.New(2, 20);
    EXPECT_EQ(Play(1), Samples{100 / 127.0f + 20 / 127.0f}); // whose doubles have bits in both halves

    root->Connect(widen->Out(0), root.Add(Kind::PolyToMono)->In(0));
    EXPECT_EQ(widen->In(0).GetType(), ConnectorType::Poly);
}

TEST_F(PolyStreams, AVoiceLastsUntilItHasEndedInEveryLayer)
{
    const auto brief = root.Add(Kind::VoicesToPoly);
    allocator >> root.Add(Kind::VoicesToPoly); // unheard
    allocator >> brief;
    brief[kPitch] >> root.Add(Kind::PolyToMono) >> out[1];
    PlayUnderEnvelope(kPitch);
    keys.New(60);
    keys.Release(60);
    Play(1);
    EXPECT_THAT(PlayStereo(1), ElementsAre(Samples{60}, Samples{0}));
    keys.Attack(60, 61);
    EXPECT_THAT(PlayStereo(1), ElementsAre(Samples{61}, Samples{61}));
    EXPECT_THAT(keys.ended, IsEmpty());
    keys.Release(60);
    Play(5);
    EXPECT_THAT(keys.ended, Contains(60));
}

TEST_F(PolyStreams, TwoSynthsShareAComponentAndNotTheirData)
{
    const auto second = root.Add(Kind::VoicesToPoly), secondSum = root.Add(Kind::PolyToMono);
    const auto shared = Text(0, kCounter), small = Text(2, kMultiply);
    const auto large = Text(2, "float buffer[441000];" + std::string(kMultiply));
    source[kPitch] >> large >> sum;
    allocator >> second;
    second[kPitch] >> small >> secondSum >> out[1];
    shared >> large[1];
    shared >> small[1];
    root.Finish();
    keys.New(10);
    EXPECT_THAT(PlayStereo(2), Each(Samples{10, 20}));
    EXPECT_THAT(TextOf(secondSum, 1), StartsWith("Data Size=4352\r"));

    source[kPitch] >> small;
    root.Finish();
    root.Finish();
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("Two sources")));
}

class MidiToPoly : public StreamTest {
protected:
    MidiToPoly()
    {
        source[kPitch] >> root.Add(Kind::PolyToMono) >> out;
        root.Finish();
    }

    /// Answers the sum of the notes that are still sounding afterwards.
    float Send(int16_t status, int16_t data1, int16_t data2)
    {
        source->L2R_Midi(synth.NewTriggerId(), {status, 1, data1, data2}, 0);
        Play(1);
        return Play(1)[0];
    }
    float On(int note, int velocity = 100) { return Send(MidiMessage::kNoteOn, note, velocity); }
    float Off(int note) { return Send(MidiMessage::kNoteOff, note, 0); }
    float Pedal(int value) { return Send(MidiMessage::kControlChange, 64, value); }

    Ingredient source = root.Add(Kind::MidiToPoly);
};

TEST_F(MidiToPoly, EveryKeyThatIsDownHasOneLane)
{
    EXPECT_EQ(On(60), 60);
    EXPECT_EQ(On(60), 60);
    EXPECT_EQ(On(1), 61);
    EXPECT_EQ(Off(2), 61);
    EXPECT_EQ(On(60, 0), 1);
    source->L2R_MidiAllNotesOff(0, 0);
    Play(1);
    EXPECT_EQ(TextOf(source), "No Sound Processes");
}

TEST_F(MidiToPoly, ThePedalHoldsNotesUntilItNextMoves)
{
    Pedal(126);
    On(10);
    EXPECT_EQ(Off(10), 0);
    Pedal(127);
    On(10);
    On(20);
    EXPECT_EQ(Off(10), 30);
    EXPECT_EQ(On(20, 0), 30);
    EXPECT_EQ(On(10), 30); // struck again, and now held by its key
    EXPECT_EQ(Pedal(127), 10);
}

} // namespace
