/// DSP code, compiled to machine code and run.

#include "dsp_evaluator.h"
#include "dsp_probes.h"
#include "support/code/dsp_generator.h"

#include "asm/assembler.h"
#include "asm/running/code_runner.h"
#include "asm/units/code_check.h"
#include "code/dsp/compiler.h"
#include "platform/text/text.h"

#include "support/fixtures.h"

#include <gmock/gmock.h>

#include <bit>
#include <cmath>
#include <numbers>
#include <random>

namespace {

std::unique_ptr<CCode> Assemble(const DspTranslation& translation)
{
    Assembly assembly = AssembleAsmCode(translation.text);
    EXPECT_FALSE(assembly.stop) << assembly.stop->Describe();
    return std::move(assembly.code);
}

std::unique_ptr<CCode> Compile(const std::string& text)
{
    const DspTranslation translation = CompileEasyCode(text);
    EXPECT_FALSE(translation.stop) << translation.stop->Describe();
    EXPECT_FALSE(translation.refusal);
    return Assemble(translation);
}

/// The compiled code and the evaluator, side by side.
class Duel {
public:
    struct Tally {
        int64_t compared = 0;
        int64_t ordinary = 0; ///< of those, neither zero nor infinite nor NaN
        int64_t open = 0;
    };

    Duel(const std::string& text, Tally& tally) : m_runner(*Compile(text)), m_evaluator(text), m_tally(tally)
    {
        for (const auto& [name, value] : m_evaluator.scalars)
            m_values.push_back({name, {&value, 1}, FindScalar(name)});
        for (const auto& [name, elements] : m_evaluator.arrays)
            m_values.push_back({name + "[]", elements, FindArray(name)});
    }

    testing::AssertionResult Run(int samples, std::mt19937& random)
    {
        SetInputs(random);
        m_runner.RunInit();
        m_evaluator.RunStart();
        testing::AssertionResult agree = Compare();
        for (int sample = 0; agree && sample < samples; ++sample) {
            SetInputs(random);
            m_runner.Run();
            m_evaluator.RunSample(sample);
            agree = Compare() << " in sample " << sample;
        }
        return agree;
    }

private:
    struct Pair {
        std::string name;
        std::span<const DspEvaluator::Value> expected;
        std::span<uint32_t> actual;
    };

    /// A scalar named like a register gets an underscore. A connector that no code uses has no variable.
    std::span<uint32_t> FindScalar(std::string name)
    {
        if (name == "xmm0" || name == "xmm7")
            name += '_';
        return m_runner.Code().FindVar(name) ? m_runner.Bits(name) : std::span<uint32_t>();
    }

    /// An array gets as many underscores as it takes to have a name of its own.
    std::span<uint32_t> FindArray(std::string name)
    {
        while (name.size() < 100 && !dynamic_cast<CVarFloatArray*>(m_runner.Code().FindVar(name)))
            name += '_';
        return m_runner.Bits(name);
    }

    void SetInputs(std::mt19937& random)
    {
        for (const std::string& name : m_evaluator.inputs) {
            const std::span<uint32_t> actual = FindScalar(name);
            for (size_t lane = 0; lane < actual.size(); ++lane) {
                // Halves make ties for the rounding and equals for the comparisons.
                const float value =
                    random() % 2 ? int(random() % 24 - 4) * 0.5f : int(random() % 20000 - 5000) / 1999.f;
                m_evaluator.scalars[name][lane] = actual[lane] = std::bit_cast<uint32_t>(value);
            }
        }
    }

    testing::AssertionResult Compare()
    {
        for (const auto& [name, expected, actual] : m_values) {
            if (!actual.empty() && actual.size() != expected.size() * kLaneCount)
                return testing::AssertionFailure() << name << " has the wrong size";
            for (size_t i = 0; i < expected.size() * kLaneCount; ++i) {
                const DspEvaluator::Lane lane = expected[i / kLaneCount][i % kLaneCount];
                const uint32_t bits = actual.empty() ? 0 : actual[i];
                if (lane && *lane != bits)
                    return testing::AssertionFailure()
                           << Format("%s, word %zu, is %08X instead of %08X", name.c_str(), i, bits, *lane);
                ++(lane ? m_tally.compared : m_tally.open);
                m_tally.ordinary += lane && std::isnormal(std::bit_cast<float>(bits));
            }
        }
        return testing::AssertionSuccess();
    }

    CodeRunner m_runner;
    DspEvaluator m_evaluator;
    std::vector<Pair> m_values;
    Tally& m_tally;
};

} // namespace

/// DSP_PROGRAMS and DSP_SAMPLES make a longer run of it.
TEST(DspRun, RandomProgramsAgreeWithTheEvaluator)
{
    Duel::Tally tally;
    const int programs = CountFromEnvironment("DSP_PROGRAMS", 200);
    for (int seed = 0; seed < programs; ++seed) {
        const std::string text = RandomDspProgram(seed);
        std::mt19937 random(seed);
        Duel duel(text, tally);
        ASSERT_TRUE(duel.Run(CountFromEnvironment("DSP_SAMPLES", 10), random)) << "seed " << seed << ":\n" << text;
    }
    std::printf("%d programs: %ld lanes equal (%ld ordinary numbers), %ld left open\n", programs, tally.compared,
                tally.ordinary, tally.open);
    EXPECT_GT(tally.compared, 20 * tally.open);
    EXPECT_GT(tally.ordinary, tally.compared / 3);
}

TEST(DspRun, Probes)
{
    for (const auto& [text, expected] : DspProbes()) {
        SCOPED_TRACE(text.substr(0, 100));
        const std::unique_ptr<CCode> code = Compile(text);
        EXPECT_TRUE(code->FitsRecord());
        EXPECT_EQ(CheckStoredCode(*code), std::nullopt);

        CodeRunner runner(*code);
        if (code->FindVar("a"))
            runner.Set("a", 0.5f);
        runner.RunInit();
        runner.Run(2);
        EXPECT_THAT(runner.Get("b"), testing::Each(expected));
    }
}

/// With "Compile as you type", each of them is compiled and run.
TEST(DspRun, EveryBeginningOfAProgramRunsAndReturns)
{
    const std::string text = "streamin a; streamout b; float t[3]=rand(0,1), u[2], s=1.5e0; /* c */"
                             "stage(0){ loop(3){ t[s]=u[t[a]]%2; } hop(4){ s=max(a,tan1(s)); } }"
                             "hop(2){ b=(a<=s)&log10(int(s)+1); } loop(2){ u[1]=b; }";
    for (size_t length = 0; length <= text.size(); ++length) {
        SCOPED_TRACE(text.substr(0, length));
        CodeRunner runner(*Assemble(CompileEasyCode(text.substr(0, length))));
        runner.RunInit();
        runner.Run(3);
    }
}

TEST(DspRun, TheLastElementOfALargeArrayIsItsLimit)
{
    CodeRunner runner(*Compile("float t[1500000], after[1]; t[1e9] = 7;"));
    runner.Run();
    EXPECT_EQ(runner.Floats("t").back(), 7);
    EXPECT_EQ(runner.Floats("after").front(), 0);
}

TEST(DspRun, AnOscillatorIsASine)
{
    CodeRunner runner(*Compile("streamout out; float phase; out = sin1(phase); phase = (phase + 0.0078125*1.25) % 1;"));
    std::vector<float> samples(2048);
    runner.Render("out", samples);
    for (size_t i = 0; i < samples.size(); ++i)
        ASSERT_NEAR(samples[i], std::sin(2 * std::numbers::pi * i * 0.0078125 * 1.25), 5e-5) << i;
}
