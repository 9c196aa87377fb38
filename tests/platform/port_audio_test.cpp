#include "platform/audio/port_audio.h"

#include "platform/files/files.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

#include <cstring>
#include <fstream>
#include <iomanip>

namespace {

TEST(PortAudio, PlaysEveryFrameOnTheDefaultDevice)
{
    constexpr int kChannels = 2;
    const ScratchFolder folder;
    const std::string heard = folder / "heard", configuration = folder / "asound.conf";
    std::ofstream(configuration) << "pcm.null { type null }\n"
                                    "pcm.!default { type file slave.pcm null format raw file "
                                 << std::quoted(heard) << " }\n";
    setenv("ALSA_CONFIG_PATH", configuration.c_str(), /*overwrite=*/true);
    ASSERT_THAT(PortAudioDeviceNames(), testing::ElementsAre("default"));

    std::atomic<int> played = 0;
    std::unique_ptr<PcmStream> stream;
    const auto ramp = [&](std::span<int16_t> interleaved) {
        for (int16_t& sample : interleaved)
            sample = static_cast<int16_t>(played++);
    };
    const PcmStreamRequest request{
        .channels = kChannels, .sampleRate = 44'100, .framesPerBuffer = 300, .callback = ramp};
    ASSERT_EQ(OpenPortAudioStream("default", request, stream), PcmError::None);
    ASSERT_EQ(stream->Start(), PcmError::None);
    ASSERT_TRUE(WaitUntil([&] { return played > 10'000; }));
    EXPECT_TRUE(stream->IsAlive());
    stream->Close();
    unsetenv("ALSA_CONFIG_PATH");

    const Bytes bytes = ReadFile(heard);
    std::vector<int16_t> samples(bytes.size() / sizeof(int16_t));
    std::memcpy(samples.data(), bytes.data(), bytes.size());
    ASSERT_GE(samples.size(), 10'000u);
    for (size_t i = 0; i < samples.size(); ++i)
        ASSERT_EQ(samples[i], static_cast<int16_t>(i)) << i;
}

} // namespace
