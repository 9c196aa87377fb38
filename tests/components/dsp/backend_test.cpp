/// The translated code against the plain code, which is its oracle. VELOMANDER_BACKEND_TEXTS makes the run a long one.

#include "stream_bench.h"

#include "asm/backend/denormals.h"
#include "asm/backend/survey.h"
#include "catalogue/symbol.h"
#include "components/dsp/envelopes/envelope_base.h"
#include "components/io/plugins/vst_component.h"
#include "engine/offline/offline_player.h"
#include "engine/streams/poly/voice_loop.h"
#include "engine/streams/program/fast_code.h"
#include "engine/streams/program/stream_program.h"
#include "model/wiring/stream_types.h"
#include "platform/files/files.h"
#include "platform/text/text.h"
#include "support/code/asm_generator.h"
#include "support/code/dsp_generator.h"
#include "support/fixtures.h"
#include "support/sound/voice_patch.h"

#include <cmath>
#include <filesystem>
#include <random>

namespace {

using namespace testing;
using enum ConnectorType;

/// Runs one buffer by both codes from the same start, and goes on from where one of them ended.
class Comparison {
public:
    /// Beside what the code names, it may write to that.
    explicit Comparison(StreamProgram& program, std::span<uint8_t> mem = {}) : m_program(program)
    {
        m_memory = {
            {"the left channel", Words(m_left)}, {"the right channel", Words(m_right)}, {"the mem", Words(mem)}};
        AddBlock("the mono block", program.GetSoundProcess());
        AddCellsOf(*program.GetCode().mono);
        for (const VoiceBank* bank : program.Banks()) {
            for (const auto& process : bank->Processes())
                AddBlock("a voice's block", *process);
            for (const auto& loop : bank->GetSection().Loops())
                AddCellsOf(loop->section);
        }
    }

    AssertionResult Run(int frames, bool endsWithPlainCode)
    {
        const int32_t counter = m_program.GetSampleCount();
        const Copies start = Copy();
        RunOne(frames, !endsWithPlainCode);
        const Copies first = Copy();

        for (size_t i = 0; i < start.size(); ++i)
            std::ranges::copy(start[i], m_memory[i].words.begin());
        m_program.SetSampleCount(counter);
        RunOne(frames, endsWithPlainCode);

        for (size_t i = 0; i < first.size(); ++i) {
            const auto& [name, words] = m_memory[i];
            if (std::ranges::equal(words, first[i]))
                continue;
            for (size_t word = 0; word < words.size(); ++word)
                if (!IsSame(words[word], first[i][word]))
                    return AssertionFailure() << Format("%s has %08X or %08X at byte %zu, %d samples after %d", name,
                                                        words[word], first[i][word], 4 * word, frames, counter);
        }
        return AssertionSuccess();
    }

    static constexpr int kMostFrames = 600;

private:
    struct Memory {
        const char* name;
        std::span<uint32_t> words;
    };
    using Copies = std::vector<std::vector<uint32_t>>;

    static std::span<uint32_t> Words(auto&& range)
    {
        return {reinterpret_cast<uint32_t*>(range.data()), std::span(range).size_bytes() / sizeof(uint32_t)};
    }

    static bool IsSame(uint32_t a, uint32_t b)
    {
        return a == b || (std::isnan(std::bit_cast<float>(a)) && std::isnan(std::bit_cast<float>(b)));
    }

    void AddBlock(const char* name, const CSoundProcess& process)
    {
        m_memory.push_back({name, Words(std::span(process.Block().Data(), process.Block().Size()))});
    }

    void AddCellsOf(const StreamCode& code)
    {
        const std::vector<backend::Statement> statements = backend::ReadStatements(code.SampleBytes());
        if (std::ranges::count(statements, "rdtsc", &backend::Statement::mnemonic))
            return; // the time is never the same
        for (const auto [first, last] : backend::OutsideWrites(statements))
            if (IsLowMemory(first, last))
                m_memory.push_back({"a cell", Words(std::span(reinterpret_cast<uint8_t*>(first), last - first + 1))});
    }

    Copies Copy() const
    {
        Copies copies;
        for (const Memory& memory : m_memory)
            copies.emplace_back(memory.words.begin(), memory.words.end());
        return copies;
    }

    void RunOne(int frames, bool isPlain)
    {
        std::unique_ptr<FastCode> aside;
        if (isPlain)
            m_program.SwapFastCode(aside);
        m_program.Run(std::array{m_left.data(), m_right.data()}, frames);
        if (isPlain)
            m_program.SwapFastCode(aside);
    }

    StreamProgram& m_program;
    std::array<float, kMostFrames> m_left{}, m_right{};
    std::vector<Memory> m_memory;
};

/// Any text, with connectors of any type. It has the hints of an envelope.
class TypedText : public WithConnectors<CInstPolyADSRBase> {
public:
    TypedText(const Placement& placement, Types inputs, ConnectorType output, std::string_view text)
        : WithConnectors(placement, inputs, {output})
    {
        Recompile(text);
    }
    void PolyEnvRelease(int, CSoundProcess&, int) override {}
    void ResetLane(CSoundProcess&, int) override {}
};

enum class Where { InVoices, InMono };

/// A schematic with signals to feed a component, and a player who does all that can be done to it.
class Rig {
public:
    Rig(Where where, unsigned seed) : m_where(where), m_random(seed) {}

    Ingredient Text(TypedText::Types inputs, std::string_view text, ConnectorType output = Stream)
    {
        return AddOwn<TypedText>(root, inputs, output, text);
    }

    void Wire(const LinkEnd& from, const LinkEnd& to) { root->Connect(from.Output(), to.Input()); }

    /// Gives every free input something that suits it.
    Ingredient Feed(Ingredient inst)
    {
        for (int in = 0; in < inst->InputCount(); ++in)
            if (const auto source = inst->In(in).IsLinked() ? std::nullopt : SourceOf(inst->In(in).GetType()))
                Wire(*source, inst[in]);
        return inst;
    }

    /// Has all its streams heard.
    void Hear(Ingredient inst)
    {
        for (int out = 0; out < inst->OutputCount(); ++out) {
            if (const ConnectorType type = inst->Out(out).GetType(); IsCompiled(type)) {
                const Ingredient copy = Text({type, Stream}, "movaps xmm0,in0; movaps out0,xmm0;");
                Wire(inst[out], copy);
                if (m_where == Where::InVoices) // or there might be no voices to it
                    Wire(patch.voices["Freq"], copy[1]);
                Wire(copy, m_where == Where::InVoices ? patch.mix[0] : patch.output[1]);
            }
        }
    }

    AssertionResult PlayBothCodes(int buffers = 24)
    {
        for (int buffer = 0; buffer < buffers; ++buffer) {
            for (int count = Below(4); count > 0; --count)
                patch.NoteOn(30 + Below(60));
            for (int count = Below(20); count > 0; --count)
                patch.NoteOff(30 + Below(60));
            if (!m_knobs.empty())
                VoicePatch::Set(m_knobs[Below(m_knobs.size())], (Below(200) - 50) / 100.0f);

            Comparison comparison(Program(), m_mem ? m_mem->Data() : std::span<uint8_t>());
            const int frames = 1 + Below(Below(8) ? 40 : Comparison::kMostFrames);
            if (AssertionResult result = comparison.Run(frames, Below(2)); !result)
                return result;
            patch.Play(1); // voices end between buffers
        }
        return AssertionSuccess();
    }

    StreamProgram& Program() { return *StreamsOf(synth).GetProgram(); }
    int TranslatedBanks() { return Program().GetFastCode() ? Program().GetFastCode()->CountTranslatedBanks() : 0; }
    bool IsMonoTranslated() { return Program().GetFastCode() && Program().GetFastCode()->IsMonoTranslated(); }
    bool IsTranslated() { return IsMonoTranslated() && Program().GetFastCode()->CanRun(); }

    /// The same for all inputs.
    Ingredient Wave()
    {
        if (!m_wave) {
            Samples samples(64);
            std::ranges::generate(samples, [&] { return Below(2000) / 1000.0f - 1; });
            m_wave = AddOwn<TestMem>(root);
            m_wave->As<TestMem>().Hold(samples, m_where == Where::InVoices ? CMem::kStereo : CMem::kMono);
            m_mem = (*m_wave)->R2L_GetMem(synth.NewTriggerId(), 0);
        }
        return *m_wave;
    }

    CSynth synth{GetComponentFactory()};
    Recipe root{synth};
    VoicePatch patch{root};

private:
    int Below(int bound) { return m_random() % bound; }

    std::optional<Ingredient> SourceOf(ConnectorType type)
    {
        switch (type) {
        case Float: return m_knobs.emplace_back(patch.Float(0.4f));
        case Int: return patch.Int(2 + Below(5));
        case Boolean: return patch.True();
        case Mem:
        case MemMono:
        case MemStereo: return Wave();
        case ConnectorType::MemArray: return Wave() >> root.Add(Kind::MemToMemArray);
        case Frame: return Signal(Stream) >> root.Add(Kind::PolyToFrame);
        default: return IsStream(type) ? std::optional(Signal(type)) : std::nullopt;
        }
    }

    /// A sawtooth around zero, small or large, which follows a knob and the note.
    Ingredient Signal(ConnectorType type)
    {
        const bool isMask = type == StreamBoolean || type == PolyBoolean || type == MonoBoolean;
        const char* finish = isMask                               ? "cmpps xmm0,half,1;"
                             : type == PolyInt || type == MonoInt ? "cvtps2dq xmm0,xmm0;"
                                                                  : "";
        const Ingredient signal =
            Text({Stream, Stream},
                 Format("float step[1]=rand(0.01,0.1); float one=1; float half=0.3; float size=%d;"
                        "movaps xmm0,phase; addps xmm0,step; addps xmm0,in1;"
                        "movaps xmm1,xmm0; cmpps xmm1,one,5; andps xmm1,one; subps xmm0,xmm1; movaps phase,xmm0;"
                        "subps xmm0,half; mulps xmm0,size; addps xmm0,in0; %s movaps out0,xmm0;",
                        Below(2) ? 1 : 90, finish),
                 type);
        Wire(*SourceOf(Float), signal[0]);
        if (m_where == Where::InVoices)
            Wire(patch.voices["Freq"], signal[1]);
        return signal;
    }

    Where m_where;
    std::mt19937 m_random;
    std::vector<Ingredient> m_knobs;
    std::optional<Ingredient> m_wave;
    CMem* m_mem = nullptr;
};

class Backend : public Test {
protected:
    void SetUp() override
    {
        if (!backend::CanTranslate())
            GTEST_SKIP() << "This processor has no AVX2";
    }

    /// In voices and in the mono section by turns.
    static void CompareRandomTexts(auto add)
    {
        const auto allBits = backend::KeepDenormals();
        for (int seed = 0; seed < CountFromEnvironment("VELOMANDER_BACKEND_TEXTS", 40); ++seed) {
            Rig rig(seed % 2 ? Where::InMono : Where::InVoices, seed);
            const std::string text = add(rig, seed);
            rig.root.Finish();
            ASSERT_TRUE(rig.PlayBothCodes(12)) << "seed " << seed << '\n' << text;
            ASSERT_TRUE(rig.IsTranslated()) << "seed " << seed << '\n' << text;
        }
        TakeMessages(); // of NaN samples
    }
};

TEST_F(Backend, RandomAssemblerTextsKeepTheirBits)
{
    CompareRandomTexts([](Rig& rig, int seed) {
        const std::string text = RandomAssemblerText(seed);
        rig.Hear(rig.Feed(rig.Text({Stream, Stream}, text)));
        return text;
    });
}

TEST_F(Backend, RandomDspProgramsKeepTheirBits)
{
    CompareRandomTexts([](Rig& rig, int seed) {
        const std::string text = RandomDspProgram(seed);
        rig.Hear(rig.Feed(rig.root.Add(Kind::Code).Holding(text)));
        return text;
    });
}

TEST_F(Backend, AllStreamComponentsKeepTheirBitsAndTheseAreTranslated)
{
    const auto hasStream = [](const auto& pins) {
        return std::ranges::any_of(pins, [](const auto& pin) { return IsCompiled(pin.type); });
    };
    std::set<std::string_view> translated;
    for (const CSymbol* symbol : GetAllSymbols()) {
        const std::string_view name = symbol->GetClassName();
        if (name.empty() || !(hasStream(symbol->GetOutputs()) || hasStream(symbol->GetInputs())))
            continue;
        const auto isTranslated = [&](Where where) {
            Rig rig(where, static_cast<int>(symbol->GetKind()));
            rig.patch.voices["Freq"] >> rig.root.Add(Kind::Sawtooth) >> rig.patch.mix; // these run ahead
            rig.Hear(rig.Feed(rig.root.Add(symbol->GetKind())));
            rig.root.Finish();
            TakeMessages(); // some object to where the rig puts them
            if (rig.Program().GetFastCode()) {
                EXPECT_TRUE(rig.PlayBothCodes(8)) << name;
            }
            return rig.IsTranslated() && rig.TranslatedBanks() == 1;
        };
        const bool inVoices = isTranslated(Where::InVoices), inMono = isTranslated(Where::InMono);
        if (inVoices && inMono)
            translated.insert(name);
    }

    // clang-format off
    EXPECT_THAT(translated, IsSupersetOf({
        "CInstDynAdd", "CInstDynSub", "CInstDynMult", "CInstDynDiv", "CInstDynMin", "CInstDynMax", "CInstDynLess",
        "CInstDynMathSine", "CInstDynMathCosine", "CInstDynMathTan", "CInstPitchToFreq",
        "CInstS2D", "CInstD2S", "CInstD2I", "CInstDynDAdd", "CInstDynDSub", "CInstDynDMult",
        "CInstDynRamp", "CInstDynSine", "CInstDynImpulse", "CInstPolySRamp", "CInstPolySSine",
        "CInstPolySaw", "CInstPolySaw2", "CInstPolySawDB", "CInstPolySawNI", "CInstPolyTri",
        "CInstFilterLP", "CInstDynFilterCoefs", "CInstDynFilter2P2Z", "CInstGlide", "CInstDynDelaySample",
        "CInstPolyADSRsr", "CInstPolyADSR2", "CInstPolyADSR2Trig", "CInstPolyADSRsrStage",
        "CInstPolyWaveRead", "CInstPolyWaveRead2", "CInstPolyWaveReadMono", "CInstPolyWaveReadHop",
        "CInstPolyWaveReadByte", "CInstPolyWaveReadInt", "CInstPolyWaveReadNibbles",
        "CInstMemArrayToStream", "CInstMemArrayToStream2", "CInstTableReadUser",
        "CInstPack", "CInstUnpack", "CInstOSdown", "CInstFrameToPoly", "CInstPolyToFrame",
        // and these, which write to memory that all voices share
        "CInstDynDelay", "CInstMonoCounter", "CInstMonoToGraph", "CInstWaveFile", "CInstPolyDisplay",
        "CInstPolyToGraph", "CInstMonoWaveWrite", "CInstMonoWaveWrite1", "CInstMonoWaveWriteByte",
        // and these, which read the clock or have C++ work on frames, and leave some samples to plain code for that
        "CInstClockCycles", "CInstFrameSine", "CInstFrameTriangle"}));
    // clang-format on
}

TEST_F(Backend, TheExamplesAreTranslatedAndKeepTheirBits)
{
    const auto allBits = backend::KeepDenormals(); // translated code drops them, and a decaying filter gets there
    std::mt19937 random;
    for (const auto& file : std::filesystem::directory_iterator(GetPluginFolder() + "/../examples")) {
        if (file.path().extension() != ".vlm")
            continue;
        SCOPED_TRACE(file.path());
        const LoadedModule module = OpenModuleFile(file.path(), GetComponentFactory());
        if (std::ranges::count(module.synth->Root().Outputs(), Mono, &CInstOutput::GetType) == 0)
            continue;
        OfflineSetup setup;
        setup.input = {.channels = 1, .data = Bytes(2 * setup.sampleRate)};
        std::ranges::generate(setup.input.data, std::ref(random));
        OfflinePlayer player(*module.synth, setup);

        for (int buffer = 0; buffer < 40; ++buffer) {
            const uint8_t note = 50 + random() % 20, velocity = random() % 3 * 60;
            player.Play(0.01, std::array{TimedMidi{0, {0x90, note, velocity}}});
            StreamProgram& program = *StreamsOf(*module.synth).GetProgram();
            ASSERT_TRUE(program.GetFastCode() && program.GetFastCode()->IsMonoTranslated() &&
                        program.GetFastCode()->CanRun());
            ASSERT_TRUE(Comparison(program).Run(1 + random() % Comparison::kMostFrames, random() % 2));
        }
    }
}

TEST_F(Backend, StereoVoicesBehindASelectorAreTranslatedAfterEverySwitch)
{
    Rig rig(Where::InVoices, 1);
    const VoicePatch& patch = rig.patch;
    const Ingredient index = patch.Int(0), selector = index >> rig.root.Add(Kind::Selector);
    patch.voices["Freq"] >> rig.root.Add(Kind::Sawtooth) >> selector[1];
    patch.voices["Freq"] >> rig.root.Add(Kind::Sine) >> selector[2];
    const Ingredient envelope = patch.Envelope({30, 70, 0.6f, 50}),
                     filter = selector >> rig.root.Add(Kind::BiquadFilter);
    envelope >> filter["Cutoff"];
    patch.Product(filter, envelope) >> patch.mix;
    patch.Product(filter, selector) >> rig.root.Add(Kind::PolyToMono) >> patch.output[1];
    rig.root.Finish();

    for (const int chosen : {0, 1, 0}) {
        VoicePatch::Set(index, chosen);
        EXPECT_TRUE(rig.PlayBothCodes());
        EXPECT_TRUE(rig.IsTranslated());
    }
}

TEST_F(Backend, AFirstChannelIsTranslatedWithTheVoicesItListensTo)
{
    for (const bool hasItsOwnWork : {false, true}) {
        Rig rig(Where::InVoices, 5);
        const VoicePatch& patch = rig.patch;
        const Ingredient envelope = patch.Envelope({30, 70, 0.6f, 50}),
                         first = rig.root.Add(Kind::FirstChannelPolyToMono);
        patch.Product(patch.voices["Freq"] >> rig.root.Add(Kind::Sine), envelope) >> patch.mix;
        (hasItsOwnWork ? envelope >> rig.root.Add(Kind::BiquadFilter) : envelope) >> first >> patch.output[1];
        rig.root.Finish();
        EXPECT_TRUE(rig.PlayBothCodes());
        EXPECT_TRUE(rig.IsTranslated());
        EXPECT_EQ(rig.TranslatedBanks(), 1);
    }
}

TEST_F(Backend, AnEchoAndAFilterDieAwayToZeroButIntegersStay)
{
    Rig rig(Where::InMono, 6);
    const auto addEcho = [&] {
        const Ingredient echo = rig.root.Add(Kind::Delay);
        rig.patch.Int(44) >> echo[1]; // a thousand rounds in a second
        return echo;
    };
    const Ingredient knob = rig.patch.Float(1), echo = addEcho();
    const Ingredient sum = rig.Text({Stream, Stream}, "float most=0.8;"
                                                      "movaps xmm0,in1; mulps xmm0,most; addps xmm0,in0;"
                                                      "movaps out0,xmm0;");
    knob >> sum >> echo;
    rig.Wire(echo, sum[1]);
    const Ingredient filter = rig.Text({Stream}, "float state=1; float most=0.8;"
                                                 "movaps xmm0,state; mulps xmm0,most; movaps state,xmm0;"
                                                 "addps xmm0,in0; movaps out0,xmm0;");
    const Ingredient followers = rig.root.Add(Kind::Code)
                                     .Holding("streamin a; streamout b; float x=1, y=1, z=1;"
                                              "x = max(a, 0.8*x);"
                                              "hop(4) { y = min(0.8*y, 3); z = 0.8*z + 0.1*y + 0.1*x; }"
                                              "b = a + x + y + z;");
    echo >> filter >> followers;
    rig.Wire(followers["b"], rig.patch.output[0]);
    rig.Text({}, "float seven=7; movaps xmm0,seven; cvtps2dq xmm0,xmm0; movaps out0,xmm0;") >> addEcho() >>
        rig.patch.output[1];
    rig.root.Finish();

    rig.patch.Play(100);
    VoicePatch::Set(knob, 0);
    const auto [left, right] = rig.patch.output.As<TestOutput>().PlayStereo(44'100);
    EXPECT_TRUE(rig.IsTranslated());
    EXPECT_GT(left.front(), 0);
    EXPECT_EQ(left.back(), 0);
    EXPECT_EQ(std::bit_cast<int32_t>(right.back()), 7);
}

TEST_F(Backend, VoicesRunAheadOfAMonoSectionUnlessThatCouldTell)
{
    struct Case {
        const char* what;
        bool runsAhead;
        std::function<Ingredient(Rig&)> add; ///< what follows Poly to Mono
    };
    const Low<float> written;
    const Low<LowPtr<const float>> cell{written.Ptr()};
    const std::string writeThroughCell = Format("mov eax,%d; mov eax,[eax]; fld in0[0]; fstp [eax];", AddressOf(cell));
    const auto text = [](const char* text) { return [=](Rig& rig) { return rig.Text({Stream}, text); }; };
    const auto before = [](const char* text) {
        return [=](Rig& rig) {
            rig.Wire(rig.Text({}, text), rig.patch.output[0]);
            return rig.root.Add(Kind::StreamAdd);
        };
    };
    const Case cases[] = {
        {"it stays plain", true, text("fld in0[0]; fsincos; fstp out0[0]; fstp out0[1];")},
        {"it has a delay line", true, [](Rig& rig) { return rig.root.Add(Kind::Delay); }},
        {"it has a display", true, [](Rig& rig) { return rig.root.Add(Kind::PolyDisplay); }},
        {"it has a hosted effect", true,
         [](Rig& rig) {
             const Ingredient host = rig.root.Add(Kind::VstPlugin);
             EXPECT_TRUE(host.As<CInstVst2>().LoadPlugin("3BandEQ-vst.so"));
             return host;
         }},
        {"it runs them twice", false, [](Rig& rig) { return rig.root.Add(Kind::Downsample); }},
        {"it gives them another counter", false, before("mov eax,ecx; shl eax,1; mov ecx,eax;")},
        {"it writes where a cell leads", false, text(writeThroughCell.c_str())},
    };
    for (const auto& [what, runsAhead, add] : cases) {
        Rig rig(Where::InVoices, 2);
        const Ingredient mix = rig.root.Add(Kind::PolyToMono), mono = add(rig);
        rig.Wire(rig.Feed(rig.root.Add(Kind::WaveRead)), mix);
        rig.Wire(mix, mono);
        rig.Wire(mono, rig.patch.output[1]);
        rig.root.Finish();
        EXPECT_TRUE(rig.PlayBothCodes()) << what;
        EXPECT_EQ(rig.TranslatedBanks(), runsAhead) << what;
    }
}

TEST_F(Backend, VoicesRunAheadUnlessTheMonoSectionWritesWhatTheyRead)
{
    const Low<float> read, other;
    for (const Low<float>* written : {&read, &other}) {
        for (const Where frame : {Where::InVoices, Where::InMono}) {
            Rig rig(Where::InVoices, 9);
            const VoicePatch& patch = rig.patch;
            const auto text = [&](const Low<float>& cell, const char* statements) {
                return rig.Text({Stream}, Format("mov eax,%d; %s", AddressOf(cell), statements));
            };
            const auto pass = [&](const Ingredient& signal, Where where) {
                return where != frame ? signal
                                      : signal >> rig.root.Add(Kind::PolyToFrame) >> rig.root.Add(Kind::FrameToPoly);
            };
            const Ingredient others = patch.allocator >> rig.root.Add(Kind::VoicesToPoly);
            others["Freq"] >> rig.root.Add(Kind::Sine) >> rig.root.Add(Kind::PolyToMono) >> patch.output[1];
            pass(patch.voices["Vel"] >> text(read, "fld [eax]; fstp out0[0];"), Where::InVoices) >> patch.mix;
            pass(patch.mix >> text(*written, "fld in0[0]; fld1; fadd; fsin; fstp [eax];"), Where::InMono) >>
                patch.output[1];
            rig.root.Finish();
            EXPECT_TRUE(rig.PlayBothCodes());
            // As plain code, a frame in the mono section may write anywhere: also into the table of sines.
            EXPECT_EQ(rig.TranslatedBanks(), written == &other ? 2 : frame == Where::InVoices ? 1 : 0);
        }
    }
}

TEST_F(Backend, VoicesThatReadWavesRunAheadOfALooperWhileItHasItsOwnMem)
{
    Rig rig(Where::InVoices, 8);
    const Ingredient reader = rig.root.Add(Kind::WaveRead), sample = AddOwn<TestMem>(rig.root);
    sample.As<TestMem>().Hold(Samples(64, 0.3f));
    rig.Feed(reader) >> rig.patch.mix;
    const Ingredient recorder = rig.root.Add(Kind::WaveWriteMono), player = rig.root.Add(Kind::WaveRead);
    rig.Wire(rig.Wave(), recorder);
    rig.Wire(rig.Wave(), player);
    rig.Wire(rig.patch.Product(rig.patch.mix, rig.patch.Float(0.01f)), recorder[2]); // or it would grow without end
    rig.Wire(player, rig.patch.output[0]);
    rig.Wire(recorder, rig.patch.output[1]);
    rig.root.Finish();
    for (const bool isOwn : {true, false, true}) {
        rig.root->Contents().DeleteLink(*reader->In(0).Links().front());
        rig.Wire(isOwn ? sample : rig.Wave(), reader);
        EXPECT_EQ(rig.IsTranslated(), isOwn);
        EXPECT_TRUE(rig.PlayBothCodes());
    }
}

TEST_F(Backend, VoicesThatWriteRunAheadUnlessAnybodyElseReadsThat)
{
    enum class Reader { None, MonoSection, OtherVoices };
    for (const Reader reader : {Reader::None, Reader::MonoSection, Reader::OtherVoices}) {
        Rig rig(Where::InVoices, 7);
        rig.Hear(rig.Feed(rig.root.Add(Kind::WaveWriteMono)));
        const auto read = [&](const LinkEnd& index) {
            const Ingredient component = rig.root.Add(Kind::WaveRead);
            rig.Wire(rig.Wave(), component);
            rig.Wire(index, component[1]);
            return LinkEnd(component);
        };
        const Ingredient others = rig.patch.allocator >> rig.root.Add(Kind::VoicesToPoly),
                         mix = rig.root.Add(Kind::PolyToMono);
        rig.Wire(reader == Reader::OtherVoices ? read(others["Freq"]) : others["Freq"], mix);
        rig.Wire(reader == Reader::MonoSection ? read(mix) : mix, rig.patch.output[1]);
        rig.root.Finish();
        EXPECT_TRUE(rig.PlayBothCodes());
        EXPECT_EQ(rig.IsMonoTranslated(), reader == Reader::None);
    }
}

TEST_F(Backend, WhatCannotBeShownSafeStaysPlain)
{
    constexpr const char* kIndex = "float ring[4]; float next=1; float other[4]; float zero=0; float limit=4;"
                                   "movaps xmm0,in0; maxps xmm0,zero; minps xmm0,limit; cvtps2dq xmm0,xmm0;"
                                   "movd eax,xmm0; shl eax,4;";
    const std::string sineAtTimes = "jnz over; fld1; fsincos; fstp out0[0]; fstp out0[1]; over:",
                      storeAtFrame = "shl eax,2; add eax,out0[2]; fld in0[0]; fstp [eax];";
    struct Case {
        bool isTranslated;
        std::string text;
        ConnectorType output = Stream;
        bool isInVoices = isTranslated;
    };
    const Case cases[] = {
        {true, kIndex + std::string("fld in0[0]; fstp ring[eax]; fld ring[eax]; fstp out0[0];")}, // nobody minds "next"
        {false, kIndex + std::string("fld in0[0]; fstp ring[eax]; movaps xmm0,next; movaps out0,xmm0;")},
        {false, kIndex + std::string("movaps next,xmm0; fld ring[eax]; fstp out0[0];")},
        {false, kIndex + std::string("fld in0[0]; fstp ring[eax]; fld ring[4]; fstp out0[0];")},
        {false, kIndex + std::string("movaps xmm1,zero; movaps limit,xmm1; fld ring[eax]; fstp out0[0];")},
        {false, kIndex + std::string("and eax,0; add eax,none[0]; add eax,-40000; fld ring[eax]; fstp out0[0];")},
        {false, "float ring[4]; float zero=0; movaps xmm0,in0; maxps xmm0,zero; minps xmm0,in1; cvtps2dq xmm0,xmm0;"
                "movd eax,xmm0; shl eax,4; fld ring[eax]; fstp out0[0];"},
        {false, "movaps xmm0,in0; movaps in1,xmm0;"},
        {true, "mov eax,in0[0]; shl eax,35; mov out0[0],eax;"},
        {false, "mov eax,ecx; add eax,2147483640; jl over; mov out0[0],eax; over:"},
        {false, "push ebp; pop eax; add eax,4192; fld [eax]; fstp out0[0];"},
        {false, "mov eax,ecx; and eax,3; again: add eax,-1; cmp eax,0; jg again; mov out0[0],eax;"},
        {true, "mov eax,50000; again: add eax,-1; cmp eax,0; jg again; mov out0[0],eax;"},
        {false, "mov eax,200000; again: add eax,-1; cmp eax,0; jg again;"},
        {false, "mov eax,ecx; and eax,1; jz one; mov eax,ecx; and eax,2; jz two; one: mov out0[0],eax; two:"},
        {false, "fld in0[0]; fsin; fld1; fadd; fstp out0[0];"},
        {false, "dfld a[0]; dfld a[0]; fadd; dfld a[0]; fsub; dfstp a[0];"},
        {true, "mov eax,ecx; and eax,126;" + sineAtTimes},
        {true, "mov eax,ecx; and eax,30;" + sineAtTimes, Stream, false}, // each needs it on other samples
        {false, "mov eax,ecx; and eax,14;" + sineAtTimes},               // too often to be worth it
        {false, "mov eax,ecx; and eax,125;" + sineAtTimes},
        {false, "mov eax,in0[0]; and eax,126;" + sineAtTimes},
        {true, "mov eax,ecx; and eax,511;" + storeAtFrame, Frame},
        {false, "mov eax,ecx; and eax,1023;" + storeAtFrame, Frame},
        {false, "mov eax,ecx; and eax,3; add eax,-516;" + storeAtFrame, Frame},
    };
    for (const auto& [isTranslated, text, output, isInVoices] : cases) {
        for (const Where where : {Where::InVoices, Where::InMono}) {
            Rig rig(where, 3);
            const Ingredient inst = rig.Text({Stream, Stream}, text, output);
            rig.Wire(rig.patch.Float(3), inst[1]); // a knob
            rig.Hear(rig.Feed(inst));
            rig.root.Finish();
            EXPECT_EQ(rig.IsTranslated(), where == Where::InVoices ? isInVoices : isTranslated) << text;
            if (isTranslated) { // some of the others would crash
                EXPECT_TRUE(rig.PlayBothCodes(4)) << text;
            }
        }
    }
}

TEST_F(Backend, ABoundThatAVoiceSetsForItselfBringsThePlainCodeBack)
{
    const std::pair<std::string, std::string> moments[] = {
        {"stage 0;", "stage 1;"},
        {"mov eax,ecx; and eax,126; jnz skip; fld1; fsincos; fstp out0[0]; fstp out0[0];", "skip:"}};
    for (const auto& [begin, end] : moments) {
        Rig rig(Where::InVoices, 4);
        rig.Hear(rig.Feed(rig.Text({Stream}, "float ring[4]; float next=1; float zero=0; float limit=3; float four=4;" +
                                                 begin + "movaps xmm0,four; movaps limit,xmm0;" + end +
                                                 "movaps xmm0,in0; maxps xmm0,zero; minps xmm0,limit;"
                                                 "cvtps2dq xmm0,xmm0; movd eax,xmm0; shl eax,4;"
                                                 "fld in0[0]; fstp ring[eax]; movaps xmm0,next; movaps out0,xmm0;")));
        rig.root.Finish();
        EXPECT_TRUE(rig.IsTranslated());
        EXPECT_TRUE(rig.PlayBothCodes());
        rig.patch.NoteOn(60);
        rig.patch.Play(1);
        EXPECT_FALSE(rig.IsTranslated()) << begin;
    }
}

} // namespace
