// What it costs that an exported plug-in plays in a process of its own: the time of a host's call for one block of the
// example synth, made in real time. The sound of one held note is part of it.

#include "background.h"
#include "platform/system/programs.h"
#include "platform/text/text.h"
#include "platform/threads/clock.h"
#include "platform/threads/scheduling.h"
#include "support/sound/plugin_host.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <csignal>
#include <thread>

namespace {

constexpr int kFrames = 256, kBlocks = 750;
constexpr std::chrono::nanoseconds kPeriod(std::nano::den* kFrames / PluginHost::kRate);

enum class Load { Idle, Dragged, NoteInEachBlock, NotesOnBusyCores };

/// A screen in memory, on which the plug-in's editor is open and a knob is being turned.
class DraggedPanel {
public:
    void Begin(const CVSTPlugin& plugin)
    {
        FILE* search = popen("xdotool search --maxdepth 0 ''  2>/dev/null", "r");
        uintptr_t screen = 0;
        if (std::fscanf(search, "%zu", &screen) == 1)
            plugin.Dispatch(vst::Command::EditOpen, 0, 0, reinterpret_cast<void*>(screen));
        pclose(search);
        m_hand = std::jthread([](std::stop_token stop) {
            std::string stroke = "xdotool mousemove 336 212 mousedown 1";
            for (int step = 0; step < 40; ++step)
                stroke += Format(" mousemove_relative -- 0 %d sleep 0.008", step < 20 ? -3 : 3);
            while (!stop.stop_requested())
                RunProgram(SplitCommandLine(stroke + " mouseup 1"));
        });
    }

private:
    Screen m_screen;
    std::jthread m_hand; // ends first
};

void PluginRoundTrip(benchmark::State& state, Load load)
{
    static const ExportedPlugin file("synth");
    std::optional<DraggedPanel> panel;
    if (load == Load::Dragged)
        panel.emplace();
    PluginHost host(file);
    host.Play(kFrames, kFrames, {{0, {0x90, 60, 100}}});
    if (panel)
        panel->Begin(host.plugin);
    std::vector<std::jthread> spinners;
    while (load == Load::NotesOnBusyCores && spinners.size() < 2 * std::thread::hardware_concurrency())
        spinners.emplace_back([](std::stop_token stop) {
            while (!stop.stop_requested()) {
            }
        });

    std::vector<double> trips;
    int silent = 0;
    for (auto _ : state) {
        std::jthread([&] {
            Scheduling{SCHED_FIFO, 70}.ApplyTo(ThisThread());
            state.counters["real_time"] = Scheduling::OfThisThread().IsRealTime();
            Clock::time_point due = Clock::now();
            for (int block = 0; block < kBlocks; ++block) {
                std::this_thread::sleep_until(due += kPeriod);
                std::vector<PluginHost::Event> midi;
                if (load >= Load::NoteInEachBlock)
                    midi.push_back({100, {0x90, 72, uint8_t(block % 2 * 100)}});
                const Clock::time_point start = Clock::now();
                const PluginHost::Sound sound = host.Play(kFrames, kFrames, midi);
                trips.push_back(SecondsSince(start));
                silent += std::ranges::none_of(sound[0], std::identity{});
            }
        }).join();
        std::ranges::sort(trips);
        state.SetIterationTime(trips[kBlocks / 2]);
    }
    const double p99 = trips[kBlocks * 99 / 100];
    state.counters["p99_us"] = 1e6 * p99;
    state.counters["p99_of_period"] = p99 / std::chrono::duration<double>(kPeriod).count();
    state.counters["silent"] = silent;
    state.counters["turns"] = host.automation.size();
}

void OnceInRealTime(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Iterations(1)->UseManualTime()->Unit(benchmark::kMicrosecond);
}

BENCHMARK_CAPTURE(PluginRoundTrip, idle, Load::Idle)->Apply(OnceInRealTime);
BENCHMARK_CAPTURE(PluginRoundTrip, dragged, Load::Dragged)->Apply(OnceInRealTime);
BENCHMARK_CAPTURE(PluginRoundTrip, notes, Load::NoteInEachBlock)->Apply(OnceInRealTime);
BENCHMARK_CAPTURE(PluginRoundTrip, notes_on_busy_cores, Load::NotesOnBusyCores)->Apply(OnceInRealTime);

} // namespace
