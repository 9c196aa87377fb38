#include "stream_fixture.h"

#include "engine/streams/lone_section.h"
#include "engine/streams/program/stream_program.h"
#include "model/wiring/journey.h"
#include "platform/text/text.h"

using namespace testing;

namespace {

class MonoStreams : public StreamTest {
protected:
    /// So many bytes of code that does nothing, and then a counter.
    Ingredient Padded(int bytes)
    {
        constexpr int kCopyBytes = 7;
        std::string text;
        for (int i = 0; i < bytes / kCopyBytes; ++i)
            text += "movaps xmm0,out0;";
        return Text(0, text + kCounter);
    }
};

TEST_F(MonoStreams, AnEmptyOutputIsSilentAndListsOnlyTheFrame)
{
    EXPECT_EQ(TextOf(out), "No audio code compiled");
    EXPECT_THAT(Play(3), Each(0));
    root.Finish();
    EXPECT_THAT(PlayStereo(3), Each(Each(0)));
    EXPECT_THAT(TextOf(out), StartsWith("Data Size=4192\r\nInit Code Size=5\r\nCode Size=5\r\nin0=0\r\nin1=0\r\n\r\n"
                                        "***** Init ***** \r\npush ebp"));
}

TEST_F(MonoStreams, AnEventThatAsksForAThousandCompilesGetsAFewAndOneWhenItIsOver)
{
    const auto loop = root.Add(Kind::IntLoop), start = root.Add(Kind::TriggerButton);
    root.Add(Kind::Int).Holding(1000) >> loop["N"];
    start >> loop["Start"];
    loop[1] >> root.Add(Kind::ClearAudio);
    const auto compiles = root.Add(Kind::PolyToMono)[1] >> root.Add(Kind::Counter);
    Text(0, kCounter) >> out;
    root.Finish();
    Play(1);

    const int before = compiles->Out(0).GetInt(0);
    start->Out(0).SendTrigger(start->NewTriggerId());
    EXPECT_THAT(Play(2), ElementsAre(1, 2));
    EXPECT_THAT(Play(2), ElementsAre(1, 2));
    EXPECT_EQ(compiles->Out(0).GetInt(0) - before, 17);
}

TEST_F(MonoStreams, OutputsLieBeforeTheirSourcesAndVariablesBehind)
{
    const auto first = Text(0, kCounter), second = Text(1, "float gain=3;" + std::string(kCopy));
    first >> second >> out;
    root.Finish();
    EXPECT_EQ(second->R2L_GetOffset(0), 4192);
    EXPECT_EQ(first->R2L_GetOffset(0), 4208);
    EXPECT_EQ(first->R2L_GetCode(0, 0)->FindVar("one")->GetDataOffset(), 4224);
    EXPECT_EQ(second->R2L_GetCode(0, 0)->FindVar("gain")->GetDataOffset(), 4240);
}

TEST_F(MonoStreams, AnElementBehindTheLastVariableHarmsNothing)
{
    for (int length = 1; length <= 4; ++length) { // wherever in a cache line the block ends
        const auto text =
            Text(0, Format("float first[%d]; float last=0; fld1; fst out0[0]; fst last[6]; dfstp last[7];", length));
        text >> out;
        root.Finish();
        EXPECT_EQ(Play(1), Samples{static_cast<float>(length)});
    }
}

TEST_F(MonoStreams, ASharedSourceRunsOnceAndBeforeItsConsumers)
{
    const auto counter = Text(0, kCounter), square = Text(2, kMultiply);
    counter >> square >> out[0];
    counter >> square[1];
    counter >> out[1];
    square >> out[1]; // two links add
    root.Finish();
    EXPECT_THAT(PlayStereo(3), ElementsAre(Samples{1, 4, 9}, Samples{2, 6, 12}));
    EXPECT_EQ(Play(1), Samples{16});
}

TEST_F(MonoStreams, AFeedbackLoopLagsByItsDelayAndNoMore)
{
    const auto sum = Text(2, kAdd);
    const auto delay =
        Text(1, "stage 3; movaps xmm0,in0; movaps prev,xmm0; stage 2; movaps xmm0,prev; movaps out0,xmm0;");
    Knob(root, 1) >> sum >> delay >> sum[1];
    sum >> out[0];
    delay >> out[1];
    root.Finish();
    // Stage 1 reads the delay before stage 2 renews it, so inside the loop it counts twice.
    EXPECT_THAT(PlayStereo(6), ElementsAre(Samples{1, 1, 2, 2, 3, 3}, Samples{0, 1, 1, 2, 2, 3}));
}

TEST_F(MonoStreams, InitCodeSeesTheControlsAndACompileStartsAllOver)
{
    const Knob knob(root, 10);
    knob >> Text(1, "stage 0; movaps xmm0,in0; movaps out0,xmm0; stage 1;" + std::string(kCounter)) >> out;
    root.Finish();
    EXPECT_EQ(Play(2), (Samples{11, 12}));
    knob.Turn(20);
    EXPECT_EQ(Play(1), Samples{13});
    EXPECT_EQ(engine.GetSampleCount(), 3);
    root.Finish();
    EXPECT_EQ(engine.GetSampleCount(), 0);
    EXPECT_EQ(Play(1), Samples{21});
}

TEST_F(MonoStreams, WorkOnceABufferComesUpstreamFirstAndInSlices)
{
    using Calls = std::vector<std::pair<char, int>>;
    struct Task : WithConnectors<CInstDynBase2>, BufferTask {
        Task(const Placement& placement, char name, Calls* calls)
            : WithConnectors(placement, {ConnectorType::Mono}, {ConnectorType::Mono}), name(name), calls(*calls)
        {
        }
        void AllocateExtra(DataLayout& layout) override { layout.AddBufferTask(*this); }
        void ProcessBuffer(int frames) noexcept override { calls.emplace_back(name, frames); }
        char name;
        Calls& calls;
    };
    Calls calls;
    const auto last = AddOwn<Task>(root, 'b', &calls), first = AddOwn<Task>(root, 'a', &calls);
    first >> last >> out;
    last >> out[1];
    root.Finish();
    Play(4100);
    EXPECT_EQ(calls, (Calls{{'a', 4096}, {'b', 4096}, {'a', 4}, {'b', 4}}));
}

TEST_F(MonoStreams, AControlThatWasUnlinkedWritesNowhere)
{
    const Knob old(root, 1), other(root, 2);
    old >> out;
    root.Finish();
    root->Contents().DeleteLink(*out->In(0).Links().front());
    other >> out; // takes the same slot
    root.Finish();
    old.Turn(99);
    EXPECT_EQ(Play(1), Samples{2});
}

TEST_F(MonoStreams, ARelinkChangesTheCodeAndKeepsTheData)
{
    const auto selector = AddOwn<TestSelector>(root);
    Text(0, kCounter) >> selector >> out;
    Knob(root, -1) >> selector[1];
    root.Finish();
    EXPECT_EQ(Play(2), (Samples{1, 2}));
    selector.As<TestSelector>().Select(1);
    EXPECT_EQ(Play(2), (Samples{-1, -1}));
    selector.As<TestSelector>().Select(0);
    EXPECT_EQ(Play(2), (Samples{3, 4}));
    EXPECT_EQ(engine.GetSampleCount(), 6);
}

TEST_F(MonoStreams, ARelinkThatMeetsANewComponentBecomesACompile)
{
    const auto selector = AddOwn<TestSelector>(root);
    selector >> out;
    root.Finish();
    Text(0, kCounter) >> selector[1];
    selector.As<TestSelector>().Select(1);
    EXPECT_EQ(Play(2), (Samples{1, 2}));
}

TEST_F(MonoStreams, ASelectorThatSwitchesInTheMiddleOfARelinkIsHeardWithoutACompile)
{
    struct Fickle : TestSelector {
        using TestSelector::TestSelector;
        int R2L_GetOffset(int out) override
        {
            if (std::exchange(switchesBack, false))
                Select(0);
            return TestSelector::R2L_GetOffset(out);
        }
        bool switchesBack = false;
    };
    const auto selector = AddOwn<Fickle>(root);
    Text(0, kCounter) >> selector >> out;
    Knob(root, -1) >> selector[1];
    root.Finish();
    Play(2);
    selector.As<Fickle>().switchesBack = true;
    selector.As<Fickle>().Select(1);
    EXPECT_EQ(Play(2), (Samples{3, 4}));
}

TEST_F(MonoStreams, AnOscillatorIsHeardAgainAfterAFrequencyThatWasMeantInHertz)
{
    for (const Kind kind : {Kind::Sine, Kind::Ramp, Kind::Sawtooth, Kind::SawtoothNi, Kind::Triangle, Kind::SineLfo}) {
        const Knob frequency(root, 440);
        frequency >> root.Add(kind) >> out;
        root.Finish();
        Play(100'000);
        frequency.Turn(0.05);
        Play(1);
        const Samples samples = Play(100);
        EXPECT_GT(std::ranges::max(samples), 0.9) << static_cast<int>(kind);
        EXPECT_LE(std::ranges::max(samples), 1) << static_cast<int>(kind);
        root->Contents().DeleteLink(*out->In(0).Links().front());
    }
}

TEST_F(MonoStreams, ANaNIsSilentAndOnlyItsComponentStartsAnew)
{
    const Knob level(root, 1);
    level >>
        Text(1, "float sum=0; movaps xmm0,in0; divps xmm0,in0; addps xmm0,sum; movaps sum,xmm0; movaps out0,xmm0;") >>
        out;
    Text(0, kCounter) >> out[1];
    root.Finish();
    EXPECT_THAT(PlayStereo(2), ElementsAre(Samples{1, 2}, Samples{1, 2}));
    for (float beside = 3; beside < 10; beside += 4) {
        level.Turn(0);
        EXPECT_THAT(PlayStereo(2), ElementsAre(Samples{0, 0}, Samples{beside, beside + 1}));
        level.Turn(1);
        EXPECT_THAT(PlayStereo(2), ElementsAre(Samples{1, 2}, Samples{beside + 2, beside + 3}));
    }
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("NaN"))) << "it is said once";
}

TEST_F(MonoStreams, ANaNIsBlamedOnTheFirstComponentThatGivesIt)
{
    const Knob zero(root, 0), half(root, 0.5);
    const auto ratio = root.Add(Kind::StreamDivide), filter = root.Add(Kind::BiquadFilter);
    zero >> ratio >> filter >> Text(1, kCopy) >> out;
    zero >> ratio[1];
    half >> filter[1];
    root.Finish();
    Play(100);
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr(ratio->GetName())));
}

TEST_F(MonoStreams, AFilterAndAnEchoGetOverANaNThoughALimiterHidesIt)
{
    const Knob level(root, 1), half(root, 0.5), most(root, 3), length(root, 100);
    for (const Kind kind : {Kind::BiquadFilter, Kind::Glide, Kind::DelayByOneSample, Kind::Delay}) {
        const auto ratio = root.Add(Kind::StreamDivide), sum = root.Add(Kind::StreamAdd), loop = root.Add(kind);
        const auto feedback = root.Add(Kind::StreamMultiply), limiter = root.Add(Kind::StreamMin);
        level >> ratio >> sum >> loop >> feedback >> sum[1];
        level >> ratio[1];
        half >> feedback[1];
        if (kind != Kind::DelayByOneSample)
            (kind == Kind::BiquadFilter ? half : length) >> loop[1];
        sum >> limiter >> out;
        most >> limiter[1];
        root.Finish();
        for (const float turn : {1, 0, 1}) {
            level.Turn(turn);
            Play(50'000);
            EXPECT_NEAR(Play(1)[0], turn == 0 ? 3 : 2, 1e-3) << static_cast<int>(kind);
        }
        root->Contents().DeleteLink(*out->In(0).Links().front());
    }
}

TEST_F(MonoStreams, AFilterGetsOverAMaskThatReachesIt)
{
    const Knob level(root, 1), half(root, 0.5);
    const auto filter = root.Add(Kind::BiquadFilter);
    level >> Text(1, "float one=1; movaps xmm0,one; cmpps xmm0,in0,1; orps xmm0,in0; movaps out0,xmm0;") >> filter;
    filter >> out;
    half >> filter[1];
    root.Finish();
    for (const float turn : {1, 2, 1}) {
        level.Turn(turn);
        Play(50'000);
        EXPECT_NEAR(Play(1)[0], turn == 2 ? 0 : 1, 1e-3);
    }
}

TEST_F(MonoStreams, AFilterGetsOverTheMasksOfCodeThatIsCorrectedThoughALimiterHidesThem)
{
    const Knob half(root, 0.5), most(root, 3);
    const auto code = root.Add(Kind::Code).Holding("streamout level; float time; level = time == 0; time = 1;");
    const auto filter = root.Add(Kind::BiquadFilter), limiter = root.Add(Kind::StreamMin);
    code["level"] >> filter >> limiter >> out;
    half >> filter[1];
    most >> limiter[1];
    root.Finish();
    EXPECT_EQ(Play(2)[1], 3);
    code.Holding("streamout level; level = 1;");
    Play(50'000);
    EXPECT_NEAR(Play(1)[0], 1, 1e-3);
}

TEST_F(MonoStreams, ASyncAGateAndALatchStayHeldWhileTheOtherChannelGivesAMask)
{
    const auto always = Text(0, "float one=1; movaps xmm0,one; cmpps xmm0,one,0; movaps out0,xmm0;");
    const auto ramp = root.Add(Kind::Ramp), envelope = root.Add(Kind::AdsrManual);
    Knob(root, 0x1p-16) >> ramp >> out;
    envelope >> out;
    Force(always, ramp["Sync"]);
    Force(always, envelope["Gate"]);
    const auto latch = root.Add(Kind::Code)
                           .Holding("streamboolout held; streamout level; float started;"
                                    "held = held | (started == 0); started = 1; level = 2 & held;");
    latch["level"] >> out;
    always >> out[1];
    root.Finish();
    Play(50'000);
    EXPECT_EQ(Play(1)[0], 50'000 * 0x1p-17f + 0.5f + 2); // the envelope sustains
}

TEST_F(MonoStreams, AComponentWithoutASlotTakesItsCodeAlong)
{
    struct Slotless : WithConnectors<CInst> {
        explicit Slotless(const Placement& placement) : WithConnectors(placement, {}, {ConnectorType::Mono}) {}
        void R2L_Compile(int, int, CodeBuffer& code, int) override { code.Append({kPushEax, kPopEax}); }
        enum : uint8_t { kPushEax = 0x50, kPopEax = 0x58 };
    };
    const auto slotless = AddOwn<Slotless>(root);
    slotless >> out;
    root.Finish();
    EXPECT_THAT(TextOf(out), HasSubstr("push eax"));
    root->Contents().DeleteInst(*slotless);
    EXPECT_THAT(TextOf(out), Not(HasSubstr("push eax")));
}

TEST_F(MonoStreams, TheListingShowsAHundredBytesOfInitCode)
{
    std::string text = "stage 0;";
    for (int i = 0; i < 50; ++i)
        text += "movaps xmm0,out0;";
    Text(0, text) >> out;
    root.Finish();
    const std::string dump = TextOf(out);
    EXPECT_EQ(SplitString(dump, "movaps").size(), 1 + (100 - 3) / 7);
}

TEST_F(MonoStreams, LongCodeIsReportedAndCodeThatDoesNotFitNeverRuns)
{
    const char* message = "CInstDirectSoundOut::Compile> error: code exceeded";
    Padded(115'000) >> out;
    root.Finish();
    EXPECT_THAT(TakeMessages(), ElementsAre(message));
    EXPECT_EQ(Play(2), (Samples{1, 2}));

    Padded(7000) >> out[1];
    root.Finish();
    EXPECT_THAT(TakeMessages(), ElementsAre(message));
    EXPECT_THAT(PlayStereo(2), Each(Each(0)));
}

TEST_F(MonoStreams, TooMuchDataAndAnEndlessWireAreRefused)
{
    const ScopedValue unhurried(Journey::timeForLoops, std::chrono::minutes(1));
    for (int i = 0; i < 9; ++i) // more than 32 bits can count
        Text(0, "float a[16000000]; float b[16000000];") >> out;
    root.Finish();
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("too much memory")));

    while (out->In(0).IsLinked())
        root->Contents().DeleteLink(*out->In(0).Links().front());
    const Recipe wire = root.Module();
    wire.Input(ConnectorType::Mono) >> wire.Output(ConnectorType::Mono);
    wire >> wire >> out;
    root.Finish();
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("too long")));
    EXPECT_THAT(Play(2), Each(0));
}

TEST_F(MonoStreams, ATextThatIsNotUnderstoodIsReported)
{
    Text(0, "push eax; nonsense; pop eax;") >> out;
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("nonsense")));
    root.Finish();
    EXPECT_THAT(Play(2), Each(0));
}

TEST_F(MonoStreams, ASuspendedEngineIsSilentAndCompilesWhenItResumes)
{
    Text(0, kCounter) >> out;
    root.Finish();
    Play(1);
    {
        const EngineSuspension suspension(synth);
        EXPECT_TRUE(synth.IsBusy());
        EXPECT_THAT(Play(2), Each(0));
    }
    EXPECT_EQ(Play(1), Samples{2});
    {
        const EngineSuspension outer(synth);
        {
            const EngineSuspension inner(synth);
            Knob(root, 10) >> out;
            root.Finish();
        }
        EXPECT_THAT(Play(2), Each(0));
    }
    EXPECT_FALSE(synth.IsBusy());
    EXPECT_EQ(Play(1), Samples{11});
}

TEST_F(MonoStreams, ASectionRunsOnItsOwnBesideTheSoundThatSharesIt)
{
    const Knob knob(root, 2);
    const auto counter = Text(0, kCounter), scaled = Text(2, kMultiply), analysed = Text(1, kCopy);
    counter >> scaled >> out;
    knob >> scaled[1];
    Text(0, kCounter) >> analysed; // so that all lies elsewhere
    scaled >> analysed;
    root.Finish();
    EXPECT_EQ(Play(2), (Samples{2, 4}));
    {
        const auto comp = CComp::CompileAll(analysed->In(0), {});
        EXPECT_EQ(comp->RunSample(), 3);
        EXPECT_EQ(comp->RunSample(), 6);
    }
    EXPECT_EQ(scaled->R2L_GetOffset(0), DataLayout::kFirstOffset);
    knob.Turn(10);
    EXPECT_EQ(Play(1), Samples{30});
}

TEST_F(MonoStreams, MonoToFloatSendsOnlyANewValue)
{
    const auto probe = root.Add(Kind::MonoToFloat);
    Probe& listener = Probe::AddTo(*root, {ConnectorType::Float}, {});
    Text(0, kCounter) >> probe >> Ingredient(listener);
    root.Finish();
    listener.triggers = 0;
    const auto take = [&] { probe->L2R_Trigger(synth.NewTriggerId(), 1); };
    take();
    EXPECT_EQ(listener.triggers, 0);
    Play(5);
    take();
    take();
    EXPECT_EQ(listener.triggers, 1);
    EXPECT_EQ(listener.In(0).GetFloat(0), 5);
}

TEST_F(MonoStreams, MonoToGraphHandsOutTheLatestSamplesOldestFirst)
{
    const auto graph = root.Add(Kind::MonoToGraph), graphWithoutLength = root.Add(Kind::MonoToGraph);
    const Knob length(root, 4);
    Text(0, kCounter) >> graph;
    length >> graph["NS"];
    root.Finish();
    graphWithoutLength->Refresh(); // as after loading
    EXPECT_THAT(*graphWithoutLength->R2L_GetFloatArray(0, 0), SizeIs(1024));
    const auto take = [&] {
        graph->L2R_Trigger(synth.NewTriggerId(), 2);
        return *graph->R2L_GetFloatArray(0, 0);
    };
    Play(10);
    EXPECT_EQ(take(), (Samples{7, 8, 9, 10}));
    length.Turn(-3);
    Play(2);
    EXPECT_EQ(take(), Samples{12});
    length.Turn(1e6);
    Play(20'000);
    EXPECT_THAT(take(), AllOf(SizeIs(16'384), Contains(20'012), Not(Contains(20'012 - 16'384))));
}

TEST(CpuLoad, IsTheAverageOfEachHalfSecond)
{
    CpuLoad load;
    load.CountBuffer(10, 0.25f);
    EXPECT_EQ(load.Percent(), -1);
    load.CountBuffer(30, 0.25f);
    EXPECT_EQ(load.Percent(), 20);
    load.CountBuffer(50, 0.5f);
    EXPECT_EQ(load.Percent(), 50);
    load.Reset();
    EXPECT_EQ(load.Percent(), -1);
}

} // namespace
