// What the audio thread may rely on, whatever the user does meanwhile.

#include "stream_fixture.h"

#include "components/dsp/frames/frame_base.h"
#include "engine/streams/program/stream_program.h"
#include "platform/memory/executable_memory.h"
#include "platform/text/text.h"
#include "platform/threads/clock.h"
#include "support/code/register_probe.h"
#include "support/fixtures.h"
#include "support/undo_point.h"

#include <cfenv>
#include <cmath>
#include <random>
#include <thread>
#include <xmmintrin.h>

#ifdef __SANITIZE_ADDRESS__
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                         void (*)(const volatile void*));
#endif

using namespace testing;

namespace {

/// Counts its frames in each lane, by way of vectors on the stack, as optimised C++ does.
class FrameCounter : public CInstFrameBase {
public:
    using CInstFrameBase::CInstFrameBase;

    static Ingredient AddTo(const Recipe& module)
    {
        return Ingredient(
            *module->Contents().AddInst(std::make_unique<FrameCounter>(PlacementIn(module, Kind::FramesSine))));
    }

private:
    void ProcessFrame() noexcept override
    {
        for (int lane = 0; lane < kLaneCount; ++lane) {
            volatile __m128 spilled = _mm_set1_ps(++State(lane) + InputFrame(0, lane).back() + m_zeros.at(lane));
            if (IsLaneHeard(lane))
                std::ranges::fill(OutputFrame(0, lane), _mm_cvtss_f32(spilled));
        }
    }

    std::vector<float> m_zeros = std::vector<float>(kLaneCount); ///< for the address sanitizer to watch
};

/// The first sample of each lane's frame.
const char* const kReadFrame = "mov eax,in0[0]; cmp eax,0; jz none; fld [eax]; fstp out0[0];"
                               "mov eax,in0[1]; fld [eax]; fstp out0[1]; mov eax,in0[2]; fld [eax]; fstp out0[2];"
                               "mov eax,in0[3]; fld [eax]; fstp out0[3]; none:";

/// Its code writes to a page of its own. No sanitizer sees what generated code does, but the processor does.
class PageWriter : public WithConnectors<CInstDynBase2> {
public:
    explicit PageWriter(const Placement& placement)
        : WithConnectors(placement, {ConnectorType::Stream}, {ConnectorType::Stream})
    {
        Recompile(Format("mov eax,%d; inc [eax];", AddressOf(m_page.Entry())) + kCopy);
    }

    /// From now on the page can't be written.
    ~PageWriter() override
    {
        static std::vector<ExecutableMemory> forbidden;
        forbidden.emplace_back(std::move(m_page)).Fill({});
    }

    static inline std::function<void()> onCompile = [] {};

private:
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override
    {
        onCompile();
        CInstDynBase2::R2L_Compile(id, stage, code, out);
    }

    ExecutableMemory m_page{1};
};

/// The x87 control and tag words, and the SSE control bits.
std::array<uint32_t, 3> FloatingPointSettings()
{
    constexpr uint32_t kControlBits = 0xFFC0;
    std::fenv_t settings;
    std::fegetenv(&settings);
    return {settings.__control_word, settings.__tags, _mm_getcsr() & kControlBits};
}

class AudioThread : public StreamTest {};

TEST_F(AudioThread, GetsBackItsRegistersAndSettingsFromCodeThatCallsCpp)
{
    const auto allocator = AddOwn<TestAllocator>(root), source = root.Add(Kind::VoicesToPoly);
    const auto first = FrameCounter::AddTo(root), second = FrameCounter::AddTo(root);
    Force(first >> second, Text(1, kReadFrame)) >> root.Add(Kind::PolyToMono) >> out;
    const auto toFrame = AddOwn<WithConnectors<CInstDynBase2>>(root, std::vector{ConnectorType::Poly},
                                                               std::vector{ConnectorType::Frame});
    allocator >> source >> toFrame >> first;                         // only zeros, but it makes them one section
    Force(FrameCounter::AddTo(root), Text(1, kReadFrame)) >> out[1]; // the stack is aligned otherwise here
    root.Finish();
    for (int note = 1; note <= 5; ++note)
        allocator.As<TestAllocator>().New(note);

    std::fenv_t usual;
    std::fegetenv(&usual);
    std::fesetround(FE_UPWARD);
    _MM_SET_FLUSH_ZERO_MODE(_MM_FLUSH_ZERO_ON);
    const auto before = FloatingPointSettings();
    Samples left(513), right(513);
    out.As<TestOutput>().Render(left, right);
    EXPECT_EQ(FloatingPointSettings(), before);
    std::fesetenv(&usual);

    EXPECT_EQ((Samples{left[0], left[255], left[256], left[512]}), (Samples{10, 10, 20, 30}));
    EXPECT_EQ((Samples{right[0], right[255], right[256], right[512]}), (Samples{1, 1, 2, 3}));
    StreamProgram& program = *engine.GetProgram();
    EXPECT_TRUE(KeepsRegisters(program.GetCode().mono->SampleFunction(), program.GetSoundProcess().Block().Address()));
}

/// Plays on a thread of its own while the test edits.
class PlayingSchematic : public StreamTest {
protected:
    static inline thread_local bool s_rendering = false;
    static inline std::atomic<int> s_heapCalls = 0;

    /// Only the address sanitizer tells of each call.
    static void WatchTheHeap()
    {
#ifdef __SANITIZE_ADDRESS__
        __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { s_heapCalls += s_rendering; },
                                                  [](const volatile void*) { s_heapCalls += s_rendering; });
#endif
    }

    void PlayUntilStopped(std::stop_token stop)
    {
        std::array<float, 64> left, right;
        while (!stop.stop_requested()) {
            {
                const ScopedValue rendering(s_rendering, true);
                output.Render(left, right);
            }
            const auto isNumber = [](float sample) { return std::isfinite(sample); };
            spoiltBuffers += !std::ranges::all_of(left, isNumber) || !std::ranges::all_of(right, isNumber);
            soundingBuffers += left.back() != 0;
            gaps += right.back() == 0;
            ++buffers;
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        s_heapCalls += LowMemoryCallsOfThisThread();
    }

    /// A device wouldn't wait for the lock as this thread does. So a compile stands still now and then until the sound
    /// has gone on, which it can't if the compile holds the lock.
    void AwaitABufferNowAndThen()
    {
        if (gaps > 0 || ++compileSteps % 200 != 0)
            return;
        const Clock::time_point start = Clock::now();
        for (const int before = buffers; buffers < before + 2 && gaps == 0; std::this_thread::yield())
            gaps += SecondsSince(start) > 10;
    }

    /// Has something of every sort, two modules deep.
    void AddInstrument()
    {
        using enum ConnectorType;
        const Recipe instrument = root.Module(), voice = instrument.Module();
        const Knob knob(instrument, 0.5f);
        const auto allocator = AddOwn<TestAllocator>(instrument), source = instrument.Add(Kind::VoicesToPoly);
        const auto selector = AddOwn<TestSelector>(voice), amplifier = AddText(voice, 2, kMultiply);
        voice.Input(Poly) >> AddOwn<PageWriter>(voice) >> selector >> amplifier >> voice.Output(Poly);
        Force(FrameCounter::AddTo(voice), AddText(voice, 1, kReadFrame)) >> selector[1];
        AddOwn<TestEnvelope>(voice) >> amplifier[1];

        const auto effect = AddOwn<PageWriter>(instrument);
        allocator >> source >> voice >> instrument.Add(Kind::PolyToMono) >> effect >> instrument.Output(Mono);
        instrument.Add(Kind::MidiToPoly) >> voice;
        knob >> voice;
        knob >> effect >> instrument.Add(Kind::MonoToGraph);
        effect >> instrument.Add(Kind::MonoToFloat);
        instrument >> out;
        AddRealSynth();
        root.Finish();
    }

    void AddRealSynth()
    {
        const Recipe module = root.Module();
        const Knob knob(module, 1);
        const auto source = module.Add(Kind::VoicesToPoly), filter = module.Add(Kind::BiquadFilter);
        const auto envelope = module.Add(Kind::Adsr), amplifier = module.Add(Kind::StreamMultiply);
        module.Add(Kind::MidiToVoices) >> source;
        source[1] >> module.Add(Kind::PitchToFreq) >> module.Add(Kind::Sawtooth) >> filter >> amplifier;
        knob >> module.Add(Kind::Glide) >> filter["Cutoff"];
        knob >> envelope["R"];
        knob >> envelope["Hold"];
        envelope >> amplifier[1] >> module.Add(Kind::PolyToMono) >> module.Output(ConnectorType::Mono);
        module >> out;
    }

    InstList LiveComponents()
    {
        InstList live;
        root->ForEachModule([&](CInstCustom& module) {
            for (const auto& inst : module.Insts())
                if (inst->IsLive() && inst.get() != &output && inst.get() != &*steady)
                    live.push_back(inst.get());
        });
        return live;
    }

    void PlayEverything()
    {
        for (CInst* inst : LiveComponents()) {
            if (auto* keys = dynamic_cast<TestAllocator*>(inst)) {
                keys->New(++lastNote);
                keys->New(++lastNote);
                keys->Release(lastNote - Below(4));
                keys->Attack(lastNote - Below(4), 60);
            } else if (auto* selector = dynamic_cast<TestSelector*>(inst); selector && Below(3) == 0) {
                selector->Select(Below(2));
            } else if (auto* knob = dynamic_cast<Probe*>(inst)) {
                knob->number = Below(100);
                knob->Out(0).SendTrigger(synth.NewTriggerId());
            } else if (inst->GetKind() == Kind::MonoToGraph) {
                inst->L2R_Trigger(synth.NewTriggerId(), 2);
            } else {
                const int16_t note = 60 + Below(4), velocity = 100 * Below(2);
                inst->L2R_Midi(synth.NewTriggerId(), {MidiMessage::kNoteOn, 1, note, velocity}, 0);
            }
        }
        RunPendingUiWork();
    }

    /// At once, or as the editor does it, or by a detour through undo.
    void Delete(CInst& inst)
    {
        CInstCustomContents& contents = inst.GetParent()->Contents();
        for (int removals = Below(3); removals > 0; --removals) {
            const UndoPoint whole(synth);
            contents.RemoveInst(inst);
            PlayEverything();
            if (Below(2))
                engine.RefreshEngine();
            if (removals > 1)
                whole.Return();
        }
        contents.DeleteInst(inst);
    }

    int Below(int limit)
    {
        return random() % limit;
    }

    TestOutput& output = out.As<TestOutput>();
    Knob steady{root, 1};
    std::mt19937 random;
    int lastNote = 0, compileSteps = 0;
    std::atomic<int> buffers = 0, spoiltBuffers = 0, soundingBuffers = 0, gaps = 0;
};

TEST_F(PlayingSchematic, SurvivesTheDeletionOfAnythingInAnyOrderWithoutAGap)
{
    const int deletions = CountFromEnvironment("DELETIONS", 300);
    steady >> out[1];
    AddInstrument();
    WatchTheHeap();
    {
        const std::jthread audio([this](std::stop_token stop) { PlayUntilStopped(stop); });
        const ScopedValue watching(PageWriter::onCompile, [this] { AwaitABufferNowAndThen(); });
        for (int deleted = 0; deleted < deletions; ++deleted) {
            while (LiveComponents().size() < 40)
                AddInstrument();
            PlayEverything();
            const InstList live = LiveComponents();
            Delete(*live[Below(live.size())]);
            if (deleted % 40 == 0) // what is left by now hardly sounds
                AddInstrument();
        }
    }
    EXPECT_THAT(TakeMessages(), Each(HasSubstr("Two sources")));
    EXPECT_GT(soundingBuffers, 0);
    EXPECT_EQ(spoiltBuffers, 0);
    EXPECT_EQ(gaps, 0);
    EXPECT_EQ(s_heapCalls, 0);
}

} // namespace
