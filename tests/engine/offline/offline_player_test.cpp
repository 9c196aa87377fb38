#include "engine/offline/offline_player.h"
#include "support/fixtures.h"
#include "support/schematic.h"
#include "support/sound/organ.h"

#include <gmock/gmock.h>

namespace {

using namespace std::chrono_literals;

using OfflinePlaying = SchematicTest;

/// 16-bit stereo in which no two samples are alike.
Wave Count(int frames)
{
    ArchiveWriter samples;
    for (int sample = 1; sample <= 2 * frames; ++sample)
        samples.WriteI16(sample);
    return {44'100, 2, SampleType::Int16LSB, samples.Written()};
}

TEST_F(OfflinePlaying, TheRootsConnectorsBecomeDevicesAndPassEverySampleWithoutDelay)
{
    const auto left = root.Input(ConnectorType::Mono, {0, 0}), right = root.Input(ConnectorType::Mono, {0, 9});
    right >> root.Output(ConnectorType::Mono, {9, 0});
    left >> root.Output(ConnectorType::Mono, {9, 9});
    root.Add(Kind::AsioIn); // takes nothing from them
    const Wave input = Count(11'025);

    for (const int bufferFrames : {64, 10'000}) {
        const std::unique_ptr<CSynth> loaded = Reloaded();
        OfflinePlayer player(*loaded, {.bufferFrames = bufferFrames, .input = input});
        std::vector<float> heard = player.Play(0.1).Channel(1);
        std::ranges::copy(player.Play(0.15).Channel(1), std::back_inserter(heard));
        EXPECT_TRUE(heard == input.Channel(0)) << bufferFrames;
        EXPECT_THAT(player.Play(0.01).Channel(0), testing::Each(0));
    }
}

TEST_F(OfflinePlaying, AnInputIsTheSameInAVoiceAndOversampled)
{
    const Ingredient input = root.Input(ConnectorType::Mono), product = input >> root.Add(Kind::StreamMultiply);
    const Ingredient voices =
        root.Input(ConnectorType::Midi) >> root.Add(Kind::MidiToVoices) >> root.Add(Kind::VoicesToPoly);
    voices["Vel"] >> product[1];
    product >> root.Add(Kind::PolyToMono) >> root.Output(ConnectorType::Mono, {0, 0});
    input >> root.Add(Kind::Downsample) >> root.Output(ConnectorType::Mono, {0, 9});
    const Wave heard =
        OfflinePlayer(synth, {.input = Count(441)}).Play(0.01, std::array{TimedMidi{0, FromHex("90 45 7F")}});
    EXPECT_EQ(heard.Channel(0), Count(441).Channel(0));
    EXPECT_EQ(heard.Channel(1), heard.Channel(0));
}

TEST_F(OfflinePlaying, ASingleOutputIsHeardOnBothSides)
{
    root.Input(ConnectorType::Mono) >> root.Output(ConnectorType::Mono);
    const Wave heard = OfflinePlayer(synth, {.input = Count(441)}).Play(0.01);
    EXPECT_EQ(heard.Channel(0), Count(441).Channel(0));
    EXPECT_EQ(heard.Channel(1), heard.Channel(0));
}

TEST_F(OfflinePlaying, ANoteSoundsFromTheFirstBufferThatBeginsNoEarlier)
{
    BuildOrgan(root);
    OfflinePlayer player(synth, {.sampleRate = 10'000, .bufferFrames = 100});
    player.Play(0.0125);
    const std::vector<float> heard = player.Play(0.1, std::array{TimedMidi{0.05, FromHex("90 45 64")}}).Channel(0);
    const auto firstSound = std::ranges::find_if(heard, std::identity{}) - heard.begin();
    EXPECT_NEAR(125 + firstSound, 700, 2); // the sine and the envelope both start from 0
}

TEST_F(OfflinePlaying, TimersKeepTheTimeOfTheSound)
{
    root.Add(Kind::DirectSoundOut);
    int ticks = 0;
    Timer timer([&] { ++ticks; });
    timer.Start(100ms);
    EXPECT_EQ(OfflinePlayer(synth).Play(1.05).type, SampleType::Int16LSB);
    EXPECT_EQ(ticks, 10);
}

TEST_F(OfflinePlaying, SaysWhatItCannotPlay)
{
    EXPECT_THROW(OfflinePlayer{synth}, std::runtime_error);
    root.Add(Kind::DirectSoundOut);
    EXPECT_THROW(OfflinePlayer(synth, {.sampleRate = 48'000}), std::runtime_error);
    EXPECT_THROW(OfflinePlayer(synth, {.bufferFrames = 0}), std::runtime_error);
    EXPECT_THROW(OfflinePlayer(synth).Play(1e9), std::runtime_error);
}

} // namespace
