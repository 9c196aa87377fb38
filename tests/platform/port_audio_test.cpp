#include "platform/audio/port_audio.h"

#include "platform/files/files.h"
#include "support/fixtures.h"
#include "support/full_disk.h"

#include <gmock/gmock.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <iomanip>

namespace {

TEST(PortAudio, PlaysEveryFrameOnACardUntilThatIsPulledOut)
{
    constexpr int kChannels = 2;
    const ScratchFolder folder;
    const std::string heard = folder / "heard", configuration = folder / "asound.conf";
    std::ofstream(configuration) << "pcm.null { type null }\n"
                                    "pcm.!default { type null }\n"
                                    "pcm.card { type file slave.pcm null format raw file "
                                 << std::quoted(heard) << " }\n";
    setenv("ALSA_CONFIG_PATH", configuration.c_str(), /*overwrite=*/true);
    ASSERT_THAT(PortAudioDeviceNames(), testing::ElementsAre("default", "card"));

    int played = 0;
    std::unique_ptr<PcmStream> stream;
    const auto ramp = [&](std::span<int16_t> interleaved) {
        for (int16_t& sample : interleaved)
            sample = static_cast<int16_t>(played++);
    };
    const PcmStreamRequest request{
        .channels = kChannels, .sampleRate = 44'100, .framesPerBuffer = 300, .callback = ramp};
    ASSERT_EQ(OpenPortAudioStream("card", request, stream), PcmError::None);
    ASSERT_EQ(stream->Start(), PcmError::None);
    ASSERT_TRUE(WaitUntil([&] { return std::filesystem::file_size(heard) > 20'000; }));
    EXPECT_TRUE(stream->IsAlive());
    std::filesystem::remove(configuration);
    const FullDisk pulledOut(/*room=*/0);
    EXPECT_TRUE(WaitUntil([&] { return !stream->IsAlive(); }));
    stream.reset();
    EXPECT_THAT(PortAudioDeviceNames(), testing::ElementsAre("default"));
    unsetenv("ALSA_CONFIG_PATH");

    const Bytes bytes = ReadFile(heard);
    std::vector<int16_t> samples(bytes.size() / sizeof(int16_t));
    std::memcpy(samples.data(), bytes.data(), bytes.size());
    for (size_t i = 0; i < samples.size(); ++i)
        ASSERT_EQ(samples[i], static_cast<int16_t>(i)) << i;
}

} // namespace
