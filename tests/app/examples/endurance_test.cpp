// The instruments among the examples, played at random for as long as MINUTES_OF_SOUND says.

#include "components/factory.h"
#include "engine/offline/offline_player.h"
#include "model/file/module_file.h"
#include "platform/files/files.h"
#include "platform/memory/low_memory.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

#include <malloc.h>
#include <random>

namespace {

constexpr int kSecondsOfPlaying = 5;
constexpr int kSecondsOfRest = 1;

/// Notes, the pedal and the wheel; at the end, hands and feet are off.
std::vector<TimedMidi> Improvise(std::mt19937& random)
{
    const auto below = [&](int limit) { return static_cast<uint8_t>(random() % limit); };
    const auto moment = [&] { return random() % 1000 / 1000.0 * (kSecondsOfPlaying - 1); };

    std::vector<TimedMidi> midi = {{kSecondsOfPlaying, {0xB0, 64, 0}}};
    for (int count = 0; count < 30; ++count) {
        const double start = moment();
        const uint8_t note = below(128);
        midi.push_back({start, {0x90, note, below(128)}});
        midi.push_back({start + below(100) / 100.0, {0x80, note, 0}});
    }
    for (int count = 0; count < 3; ++count) {
        midi.push_back({moment(), {0xB0, 64, below(128)}});
        midi.push_back({moment(), {0xE0, below(128), below(128)}});
    }
    std::ranges::stable_sort(midi, {}, &TimedMidi::seconds);
    return midi;
}

class Endurance : public testing::TestWithParam<const char*> {};

TEST_P(Endurance, MemoryStaysLevelSamplesAreNumbersAndVoicesEnd)
{
    const auto synth = OpenModuleFile(GetPluginFolder() + "/../examples/" + GetParam(), GetComponentFactory()).synth;
    OfflinePlayer player(*synth);
    const size_t withoutVoices = LowBytesInUse(); // each sound process has its block there
    std::mt19937 random;

    const int pieces =
        std::max(2, CountFromEnvironment("MINUTES_OF_SOUND", 0) * 60 / (kSecondsOfPlaying + kSecondsOfRest));
    size_t heapAtFirst = 0;
    for (int piece = 0; piece < pieces; ++piece) {
        const std::vector<float> sound = player.Play(kSecondsOfPlaying + kSecondsOfRest, Improvise(random)).Channel(0);
        ASSERT_TRUE(std::ranges::all_of(sound, [](float sample) { return std::isfinite(sample); })) << piece;
        ASSERT_GT(std::ranges::max(sound), 0.01) << piece;

        for (int second = 0; second < 20 && LowBytesInUse() > withoutVoices; ++second)
            player.Play(1);
        ASSERT_EQ(LowBytesInUse(), withoutVoices) << piece;

        const size_t heap = mallinfo2().uordblks;
        heapAtFirst = piece == 0 ? heap : heapAtFirst;
        ASSERT_LT(heap, heapAtFirst + (4 << 20)) << piece;
    }
}

INSTANTIATE_TEST_SUITE_P(Examples, Endurance, testing::Values("synth.vlm", "sampler.vlm"));

} // namespace
