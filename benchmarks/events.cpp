#include "ratios.h"

#include "components/factory.h"
#include "model/recipe.h"
#include "model/synth.h"

#include <benchmark/benchmark.h>

namespace {

/// An event goes through so many operators to a box, which then asks back through all of them.
void EventThroughOperators(benchmark::State& state)
{
    constexpr int kInEachModule = 100;
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    const Ingredient number = root.Add(Kind::Float);
    Ingredient last = number;
    for (int modules = 0; modules < state.range(0) / kInEachModule; ++modules) {
        const Recipe module = root.Module();
        Ingredient inner = module.Input(ConnectorType::Float);
        for (int operators = 0; operators < kInEachModule; ++operators)
            inner = inner >> module.Add(Kind::FloatAbs);
        inner >> module.Output(ConnectorType::Float);
        last = last >> module;
    }
    last >> root.Add(Kind::Float);

    for (auto _ : state)
        number->Out(0).SendTrigger(synth.NewTriggerId());
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(EventThroughOperators)->Arg(100)->Arg(1'000)->Unit(benchmark::kMicrosecond);
const Ratio eventRatio("an event through an operator among 1,000, to one among 100", "EventThroughOperators/1000",
                       "EventThroughOperators/100");

} // namespace
