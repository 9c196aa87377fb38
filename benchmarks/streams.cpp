/// Every edit compiles all streams anew, so the compile must be quick, and no worse than linear.

#include "ratios.h"

#include "components/factory.h"
#include "engine/streams/program/fast_code.h"
#include "engine/streams/program/stream_program.h"
#include "support/sound/stream_rig.h"

#include <benchmark/benchmark.h>

namespace {

/// The size and the variables of an ordinary component: a one-pole filter on the product of two inputs.
constexpr const char* kText = "float state=0; float pole=0.5;"
                              "movaps xmm0,in0; mulps xmm0,in1; subps xmm0,state; mulps xmm0,pole; addps xmm0,state;"
                              "movaps state,xmm0; movaps out0,xmm0;";

/// One poly section: a chain through modules of fifty components, each of which also reads the module's input.
class LongSection {
public:
    explicit LongSection(int components, bool withSelector = false)
    {
        constexpr int kInModule = 50;
        const Recipe root(synth);
        Ingredient last = root.Add(Kind::MidiToPoly);
        for (int made = 0; made < components; made += kInModule) {
            const Recipe module = root.Module();
            const Ingredient input = module.Input(ConnectorType::Poly);
            Ingredient inner = input;
            for (int i = 0; i < kInModule; ++i) {
                inner = inner >> AddText(module, 2, kText);
                input >> inner[1];
            }
            inner >> module.Output(ConnectorType::Poly);
            last = last >> module;
        }
        if (withSelector) {
            const Ingredient selector = index >> root.Add(Kind::Selector);
            last >> selector[1];
            last = last >> selector[2];
        }
        last >> root.Add(Kind::PolyToMono) >> AddOwn<TestOutput>(root);
        root.Finish();
    }

    CSynth synth{GetComponentFactory()};
    Ingredient index = Recipe(synth).Add(Kind::Int);
};

void CompileSection(benchmark::State& state)
{
    const auto plain = backend::WithoutTranslation(); // that follows when the edit is heard already
    LongSection section(state.range());
    for (auto _ : state)
        section.synth.Compile();
    if (!StreamsOf(section.synth).GetProgram())
        state.SkipWithError("nothing was compiled");
}
BENCHMARK(CompileSection)->Arg(500)->Arg(1000)->Arg(2000)->Unit(benchmark::kMillisecond);

/// The whole section is compiled for either way through.
void SwitchSelector(benchmark::State& state)
{
    LongSection section(state.range(), true);
    const StreamProgram* program = StreamsOf(section.synth).GetProgram();
    int chosen = 0;
    for (auto _ : state)
        section.index.Holding(chosen ^= 1);
    if (!program || program != StreamsOf(section.synth).GetProgram())
        state.SkipWithError("a switch must keep the program, and its voices");
}
BENCHMARK(SwitchSelector)->Arg(1000)->Unit(benchmark::kMillisecond);

void TranslateSection(benchmark::State& state)
{
    LongSection section(state.range());
    for (auto _ : state)
        if (FastCode::TryToMake(*StreamsOf(section.synth).GetProgram())->CountTranslatedBanks() != 1)
            return state.SkipWithError("nothing was translated");
}
BENCHMARK(TranslateSection)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

const Ratio linear("compiling 2,000 components, against 500 (4 is linear)", "CompileSection/2000",
                   "CompileSection/500");

} // namespace
