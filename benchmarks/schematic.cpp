#include "ratios.h"

#include "components/factory.h"
#include "model/file/module_file.h"
#include "model/recipe.h"
#include "model/wireless/matching.h"
#include "support/probe.h"

#include <benchmark/benchmark.h>

namespace {

using enum ConnectorType;

constexpr int kComponentsInAVoice = 50;

/// With its module, 50 components: a chain between two ports, fed on the side by a wireless link.
void AddVoice(const Recipe& bank)
{
    const Recipe voice = bank.Module();
    const Ingredient pitch = voice.WirelessIn(Mono, {}, "Pitch");
    Ingredient last = voice.Input(Mono);
    while (voice->CountComponents() < kComponentsInAVoice - 1)
        last = last >> voice.Add(voice->Insts().size() % 2 ? Kind::StreamAdd : Kind::StreamMultiply);
    pitch >> last[1] >> voice.Output(Mono);
}

Bytes FileOf(int components)
{
    constexpr int kVoicesInABank = 20;
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    root.WirelessOut(Mono, {}, "Pitch");
    for (int banks = components / kComponentsInAVoice / kVoicesInABank; banks > 0; --banks) {
        const Recipe bank = root.Module();
        for (int voices = kVoicesInABank; voices > 0; --voices)
            AddVoice(bank);
    }
    root.Finish();
    return SaveModuleFile(*root, {});
}

void LoadComponents(benchmark::State& state)
{
    const Bytes file = FileOf(state.range(0));
    for (auto _ : state) {
        LoadedModule loaded = LoadModuleFile(file, GetComponentFactory());
        state.PauseTiming();
        loaded = {};
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(LoadComponents)->Arg(1'000)->Arg(50'000)->Unit(benchmark::kMillisecond);
const Ratio loadRatio("loading a component among 50,000, to one among 1,000", "LoadComponents/50000",
                      "LoadComponents/1000");

/// A Float, from within so many modules.
void PullThroughBoundaries(benchmark::State& state)
{
    CSynth synth(GetComponentFactory());
    Recipe module(synth);
    Probe& sink = Probe::AddTo(*module, {Float}, {});
    Ingredient consumer(sink);
    for (int depth = 0; depth < state.range(0); ++depth) {
        const Recipe inner = module.Module();
        const Ingredient port = inner.Output(Float);
        inner >> consumer;
        module = inner;
        consumer = port;
    }
    Ingredient(Probe::AddTo(*module, {}, {Float})) >> consumer;

    for (auto _ : state)
        benchmark::DoNotOptimize(sink.In(0).GetFloat(synth.NewTriggerId()));
}
BENCHMARK(PullThroughBoundaries)->Arg(0)->Arg(10);
const Ratio pullRatio("a pull through ten module boundaries, to one over a single link", "PullThroughBoundaries/10",
                      "PullThroughBoundaries/0");

/// Ten outputs to a module, each with an input in a module within. Half of the labels are used all over the schematic.
void RelinkWirelessOutputs(benchmark::State& state)
{
    constexpr int kOutputsInAModule = 10;
    CSynth synth(GetComponentFactory());
    for (int first = 0; first < state.range(0); first += kOutputsInAModule) {
        const Recipe sender = Recipe(synth).Module(), receiver = sender.Module();
        for (int i = 0; i < kOutputsInAModule; ++i) {
            const std::string label = "Channel " + std::to_string(i % 2 ? first + i : i);
            sender.WirelessOut(Float, {}, label);
            receiver.WirelessIn(Float, {}, label);
        }
    }
    for (auto _ : state)
        RelinkAllWireless(synth);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(RelinkWirelessOutputs)->Arg(100)->Arg(1'000)->Unit(benchmark::kMillisecond);
const Ratio relinkRatio("relinking a wireless output among 1,000, to one among 100", "RelinkWirelessOutputs/1000",
                        "RelinkWirelessOutputs/100");

} // namespace
