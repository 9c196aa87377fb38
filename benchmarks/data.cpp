/// What is done to an array or a text must cost the same for each element, however many there are.

#include "ratios.h"

#include "components/factory.h"
#include "model/recipe.h"
#include "model/synth.h"
#include "model/wiring/link.h"
#include "platform/random.h"
#include "platform/text/text.h"
#include "support/probe.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kManyFloats = 1'000'000, kManyCharacters = 10'000'000, kSmallerBy = 100;

/// One component, with a source of noise at each array input and the number of elements at all others.
struct Bench {
    Bench(Kind kind, int count) : inst(root.Add(kind))
    {
        Random random;
        for (const auto& input : inst->Inputs()) {
            Probe& source = Probe::AddTo(*root, {}, {input->GetType()});
            source.number = source.integer = count;
            if (input->GetType() == ConnectorType::FloatArray)
                std::ranges::generate(source.floats.emplace(count), [&] { return random.Next() + 1; });
            if (input->GetType() == ConnectorType::String)
                source.text.assign(count, 'a');
            root->Connect(source.Out(0), *input);
        }
    }

    CSynth synth{GetComponentFactory()};
    Recipe root{synth};
    Ingredient inst;
};

void OnArray(benchmark::State& state, Kind kind, int in)
{
    Bench bench(kind, state.range());
    const auto run = [&] {
        const int id = bench.synth.NewTriggerId();
        bench.inst->L2R_Trigger(id, in);
        benchmark::DoNotOptimize(bench.inst->Out(0).GetFloat(id)); // of an array, its size
    };
    run(); // the first run also pays the system for its pages, and would be the only one of a large size
    for (auto _ : state)
        run();
    state.SetItemsProcessed(state.iterations() * state.range());
}

void FillBySet(benchmark::State& state)
{
    enum { kIndex = 1, kSet, kClear };
    Bench bench(Kind::FloatArray, 0);
    Probe& index = static_cast<Probe&>(bench.inst->In(kIndex).Links().front()->Start().GetOwner());
    for (auto _ : state) {
        bench.inst->L2R_Trigger(bench.synth.NewTriggerId(), kClear);
        for (index.integer = 0; index.integer < state.range(); ++index.integer)
            bench.inst->L2R_Trigger(bench.synth.NewTriggerId(), kSet);
    }
    state.SetItemsProcessed(state.iterations() * state.range());
}

void SplitAtCommas(benchmark::State& state)
{
    std::string text;
    while (std::ssize(text) < state.range())
        text += "a channel of a bus, and the next one,";
    for (auto _ : state)
        benchmark::DoNotOptimize(SplitString(text, ","));
    state.SetItemsProcessed(state.iterations() * text.size());
}

/// Measures at two sizes, and has the ratio printed.
struct Scaling {
    template <class... Arguments>
    Scaling(const std::string& name, int many, Arguments... arguments)
        : ratio(Format("%s, for each of %d elements against a hundredth of them", name.c_str(), many),
                Format("Data/%s/%d", name.c_str(), many), Format("Data/%s/%d", name.c_str(), many / kSmallerBy))
    {
        benchmark::RegisterBenchmark(("Data/" + name).c_str(), arguments...)
            ->Arg(many / kSmallerBy)
            ->Arg(many)
            ->Unit(benchmark::kMicrosecond);
    }

    Ratio ratio;
};

// clang-format off
const Scaling kScalings[] = {
    {"AddNumber",       kManyFloats,     OnArray, Kind::AddToFloatArray,         0},
    {"AddArrays",       kManyFloats,     OnArray, Kind::FloatArrayAdd,           0},
    {"MultiplyArrays",  kManyFloats,     OnArray, Kind::MultiplyFloatArrayPair,  0},
    {"Sum",             kManyFloats,     OnArray, Kind::SumFloatArray,           0},
    {"Max",             kManyFloats,     OnArray, Kind::MaxFloatArray,           0},
    {"Norm",            kManyFloats,     OnArray, Kind::Norm,                    0},
    {"Decibel",         kManyFloats,     OnArray, Kind::Decibel,                 0},
    {"Resample",        kManyFloats,     OnArray, Kind::FloatArrayResample,      0},
    {"MagPhase",        kManyFloats,     OnArray, Kind::RealImgToMagPhase,       0},
    {"History",         kManyFloats,     OnArray, Kind::FloatHistory,            2},
    {"Set",             kManyFloats,     FillBySet},
    {"SplitCharacters", kManyCharacters, OnArray, Kind::StringToStringArray,     0},
    {"SplitAtCommas",   kManyCharacters, SplitAtCommas},
};
// clang-format on

} // namespace
