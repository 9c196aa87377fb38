/// Loading a wave and making a table both happen on the user-interface thread, in one go.

#include "ratios.h"

#include "components/factory.h"
#include "engine/offline/wave.h"
#include "model/synth.h"
#include "platform/files/files.h"
#include "platform/threads/clock.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/sound/stream_rig.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <thread>

namespace {

constexpr size_t kFileSize = 100'000'000;

const std::string& LargeWaveFile()
{
    static const ScratchFolder folder;
    static const std::string path = folder / "large.wav";
    if (!FileExists(path))
        WriteFile(path, MakeWaveFile({44'100, 2, SampleType::Int16LSB, Bytes(kFileSize, 0x11)}));
    return path;
}

void ReadLargeFile(benchmark::State& state)
{
    const std::string& path = LargeWaveFile();
    for (auto _ : state) {
        const auto bytes = std::make_unique_for_overwrite<char[]>(kFileSize);
        benchmark::DoNotOptimize(std::ifstream(path, std::ios::binary).read(bytes.get(), kFileSize).gcount());
    }
}
BENCHMARK(ReadLargeFile)->Unit(benchmark::kMillisecond)->UseRealTime();

/// Meanwhile another thread plays the wave before it, and notes the longest that a buffer took.
void LoadLargeWave(benchmark::State& state)
{
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    const Ingredient wave = root.Add(Kind::String).Holding(LargeWaveFile()) >> root.Add(Kind::WaveFile);
    TestOutput& output = (wave >> root.Add(Kind::WaveRead) >> AddOwn<TestOutput>(root)).As<TestOutput>();
    const auto load = [&] { wave->L2R_Trigger(synth.NewTriggerId(), 1); };
    load();
    root.Finish();

    double longestBuffer = 0;
    int silentBuffers = 0;
    std::jthread audio([&](std::stop_token stop) {
        for (std::vector<float> left(64), right(64); !stop.stop_requested();) {
            const Clock::time_point start = Clock::now();
            output.Render(left, right);
            longestBuffer = std::max(longestBuffer, SecondsSince(start));
            silentBuffers += left.back() == 0;
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
    });
    for (auto _ : state)
        load();
    audio = {};
    state.counters["longest buffer, ms"] = 1000 * longestBuffer;
    state.counters["silent buffers"] = silentBuffers;
}
BENCHMARK(LoadLargeWave)->Unit(benchmark::kMillisecond)->UseRealTime();

const Ratio loading("loading a WAV file of 100 MB, against reading it (under 5)", "LoadLargeWave/real_time",
                    "ReadLargeFile/real_time");

/// Under 50 ms.
void MakeWaveTable(benchmark::State& state)
{
    CSynth synth(GetComponentFactory());
    const Recipe root(synth);
    Probe& points = Probe::AddTo(*root, {}, {ConnectorType::FloatArray});
    points.floats = FloatArray(2048);
    std::fill_n(points.floats->begin(), 700, 1);
    for (auto _ : state) {
        const Ingredient table = Ingredient(points) >> root.Add(Kind::WaveTable);
        table->Refresh();
        root->Contents().DeleteInst(*table);
    }
}
BENCHMARK(MakeWaveTable)->Unit(benchmark::kMillisecond);

} // namespace
