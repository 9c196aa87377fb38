/// A graph of 600 by 200 pixels. However long its array, it should cost about as much as its width.

#include "components/factory.h"
#include "model/messages/draw_request.h"
#include "model/recipe.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"
#include "ratios.h"
#include "support/probe.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

namespace {

constexpr int kZoom = 8;

/// Eight cycles of a sine, with so much noise on it.
void GraphRedraw(benchmark::State& state, float noise)
{
    CSynth synth(GetComponentFactory());
    const Recipe panel(synth);
    Probe& source = Probe::AddTo(*panel, {}, {ConnectorType::FloatArray});
    FloatArray& values = source.floats.emplace(state.range());
    std::minstd_rand random;
    for (size_t i = 0; i < values.size(); ++i)
        values[i] =
            std::lerp(std::sin(50.0f * i / values.size()), std::uniform_real_distribution(-1.0f)(random), noise);

    const Ingredient graph = Ingredient(source) >> panel.Add(Kind::GraphLines)["Data"];
    panel.Add(Kind::String).Holding("0,0,75,25") >> graph["Area"];
    panel.Add(Kind::String).Holding("White,0.2") >> graph["Pen"];
    panel.Add(Kind::Int).Holding(1) >> graph["Center"];

    Image backBuffer({600, 200});
    for (auto _ : state) {
        Graphics graphics(backBuffer);
        graphics.Clear(kBlack);
        graph->L2R_Draw(synth.NewTriggerId(), {graphics, kZoom}, 0);
    }
    if (backBuffer == Image(backBuffer.GetSize(), kBlack))
        state.SkipWithError("the graph was not painted");
}

BENCHMARK_CAPTURE(GraphRedraw, sine, 0)->Arg(1000)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(GraphRedraw, noise, 1)->Arg(1000)->Arg(100'000)->Unit(benchmark::kMillisecond);

const Ratio kSine("a graph of 100,000 values, against one of 1,000", "GraphRedraw/sine/100000",
                  "GraphRedraw/sine/1000");
const Ratio kNoise("the same for noise", "GraphRedraw/noise/100000", "GraphRedraw/noise/1000");

} // namespace
