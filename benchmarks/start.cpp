// How soon the editor's window is there. What it looks for behind it, such as devices, must not keep it.

#include "background.h"
#include "platform/files/files.h"
#include "platform/threads/clock.h"
#include "ratios.h"
#include "support/live/jack_server.h"

#include <benchmark/benchmark.h>

#include <optional>

namespace {

void Start(benchmark::State& state, bool withJack)
{
    const Screen screen;
    std::optional<JackServer> server;
    if (withJack)
        server.emplace();
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        const Background program(GetPluginFolder() + "/velomander");
        while (Background("xdotool search --onlyvisible --name Velomander").ReadNumber() == 0) {
        }
        state.SetIterationTime(SecondsSince(start));
    }
    state.SetItemsProcessed(state.iterations());
}

void AFewTimes(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Iterations(9)->UseManualTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(Start, alone, false)->Apply(AFewTimes);
BENCHMARK_CAPTURE(Start, with_jack, true)->Apply(AFewTimes);

const Ratio kStart("starting beside a JACK server, against without", "Start/with_jack/iterations:9/manual_time",
                   "Start/alone/iterations:9/manual_time");

} // namespace
