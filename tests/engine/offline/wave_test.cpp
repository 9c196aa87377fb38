#include "engine/offline/wave.h"
#include "platform/files/files.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

TEST(Wave, WritesTheCanonicalHeaderAndPadsOddData)
{
    EXPECT_EQ(MakeWaveFile({48'000, 1, SampleType::Int24LSB, FromHex("010203")}),
              FromHex("52494646 28000000 57415645  666D7420 10000000 0100 0100 80BB0000 80320200 0300 1800"
                      "64617461 03000000 010203 00"));
}

TEST(Wave, ReadsAnExtensibleFileWithForeignChunksAndSizesThatLie)
{
    const Wave wave = ParseWaveFile(FromHex("52494646 FFFFFFFF 57415645  4C495354 01000000 00 00"
                                            "666D7420 28000000 FEFF 0200 44AC0000 10B10200 0400 1000"
                                            "  1600 1000 03000000 01000000 0000 1000 8000 00AA00389B71"
                                            "64617461 FFFFFFFF 0040 0080  0000 00C0  11"));
    EXPECT_EQ(wave.sampleRate, 44'100);
    EXPECT_THAT(wave.Channel(0), testing::ElementsAre(0.5f, 0.0f));
    EXPECT_THAT(wave.Channel(1), testing::ElementsAre(-1.0f, -0.5f));
}

TEST(Wave, RefusesWhatHasNoWholeHeaderOrNoChannels)
{
    const Bytes file = MakeWaveFile({44'100, 2, SampleType::Float32LSB});
    EXPECT_EQ(ParseWaveFile(file).type, SampleType::Float32LSB);
    for (size_t length = 0; length < file.size(); ++length)
        EXPECT_THROW(ParseWaveFile(ByteSpan(file).first(length)), FileError) << length;
    EXPECT_THROW(ParseWaveFile(MakeWaveFile({44'100, 0})), FileError);
}

} // namespace
