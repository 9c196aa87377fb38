#include "engine/devices/audio/direct_sound.h"
#include "engine/offline/offline_hardware.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

TEST(DirectSound, RefusesBadRequestsWithTheirOwnCodesAndTexts)
{
    OfflineHardware hardware({});
    const HardwareScope scope(hardware);
    const auto fill = [](std::span<int16_t>) {};
    const struct {
        PcmStreamRequest request;
        int code;
        std::vector<std::string> messages;
    } cases[] = {
        {{0, 2, 44'100, 256, 3, fill}, 0},
        {{0, 2, 44'100, 256, 4, fill}, -9996},
        {{-1, 2, 44'100, 256, 0, fill}, -9997},
        {{1, 2, 44'100, 256, 0, fill}, -9997, {"CDirectSound::OpenStream> invalid device id"}},
        {{0, 0, 44'100, 256, 0, fill}, -9999},
        {{0, 2, 44'100, 256, 0, nullptr}, -9990},
        {{0, 2, 500, 256, 0, fill},
         -9998,
         {"CDirectSound::OpenStream> invalid sample rate 1",
          "CDirectSound::Error> CDirectSound::OpenStream>Invalid Sample Rate"}},
    };
    for (const auto& [request, code, messages] : cases) {
        std::unique_ptr<PcmStream> stream;
        EXPECT_EQ(int(CDirectSound::OpenStream(request, stream)), code);
        EXPECT_EQ(stream != nullptr, code == 0);
        EXPECT_EQ(TakeMessages(), messages);
    }
}

} // namespace
