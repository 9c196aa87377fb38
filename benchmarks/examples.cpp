/// The examples as the back end has translated them, against their plain code. The instruments play 16 voices that
/// began at different times, and the effects get noise.

#include "ratios.h"

#include "components/factory.h"
#include "engine/offline/offline_player.h"
#include "engine/streams/program/fast_code.h"
#include "engine/streams/program/stream_program.h"
#include "engine/streams/stream_engine.h"
#include "model/file/module_file.h"
#include "platform/files/files.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <random>

namespace {

enum class Code { Translated, Plain };

void Example(benchmark::State& state, const std::string& name, Code code)
{
    constexpr int kVoices = 16, kFrames = 128, kOddFrames = 61;
    const std::string path = GetPluginFolder() + "/../examples/" + name + ".vlm";
    if (!std::filesystem::exists(path))
        return state.SkipWithError("the example wasn't built");
    const LoadedModule module = OpenModuleFile(path, GetComponentFactory());
    OfflineSetup setup;
    setup.bufferFrames = kOddFrames;
    setup.input = {.channels = 1, .data = Bytes(setup.sampleRate)};
    std::ranges::generate(setup.input.data, std::mt19937());

    OfflinePlayer player(*module.synth, setup);
    std::vector<TimedMidi> notes;
    for (uint8_t voice = 0; voice < kVoices; ++voice)
        notes.push_back({0.004 * voice, {0x90, static_cast<uint8_t>(40 + 3 * voice), 100}});
    player.Play(0.1, notes);

    StreamProgram& program = *StreamsOf(*module.synth).GetProgram();
    std::unique_ptr<FastCode> aside;
    if (code == Code::Plain)
        program.SwapFastCode(aside);
    std::array<float, kFrames> left, right;
    for (auto _ : state)
        program.Run(std::array{left.data(), right.data()}, kFrames);
}

#define EXAMPLE(name)                                                                                                  \
    BENCHMARK_CAPTURE(Example, name, #name, Code::Translated);                                                         \
    BENCHMARK_CAPTURE(Example, name##_plain, #name, Code::Plain);                                                      \
    const Ratio name("the " #name " in plain code, against its translation", "Example/" #name "_plain",                \
                     "Example/" #name)

EXAMPLE(synth);
EXAMPLE(sampler);
EXAMPLE(echo);

} // namespace
