#include "engine/devices/audio/sample_conversion.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

using enum SampleType;

TEST(SampleConversion, WritesEachTypeToTheBitAndSaturates)
{
    const struct {
        SampleType type;
        float sample;
        const char* bytes; // written over a run of AA
    } cases[] = {
        {Int16LSB, 1.0f, "FF 7F AA AA AA"},       {Int16LSB, -1.0f, "01 80 AA AA AA"},
        {Int16LSB, 0.5f, "FF 3F AA AA AA"},       {Int16LSB, 1.5f, "FF 7F AA AA AA"},
        {Int24LSB, 1.0f, "FF FF 7F AA AA"},       {Int24LSB, -1.0f, "01 00 80 AA AA"},
        {Int24LSB, -INFINITY, "01 00 80 AA AA"},  {Int32LSB, 1.0f, "FF FF FF 7F AA"},
        {Int32LSB, -1.0f, "01 00 00 80 AA"},      {Int32LSB, NAN, "00 00 00 00 AA"},
        {Float32LSB, 2.0f, "00 00 00 40 AA"},     {Int24MSB, 1.0f, "00 00 00 AA AA"},
        {SampleType(99), 1.0f, "AA AA AA AA AA"},
    };
    for (const auto& [type, sample, bytes] : cases) {
        Bytes written(5, 0xAA);
        AsioConvertFromFloat({&sample, 1}, written.data(), type);
        EXPECT_EQ(written, FromHex(bytes)) << sample << " as type " << int(type);
    }
}

TEST(SampleConversion, ReadsEachType)
{
    const struct {
        SampleType type;
        const char* bytes;
        std::array<float, 2> samples;
    } cases[] = {
        {Int16LSB, "FF 7F  00 80", {0.999969482421875f, -1.0f}},
        {Int24LSB, "00 00 80  01 00 00", {-1.0f, 1.0f / 8388608}},
        {Int32LSB, "00 00 00 40  00 00 00 80", {0.5f, -1.0f}},
        {Float32LSB, "00 00 00 40  00 00 80 BF", {2.0f, -1.0f}},
        {Int16MSB, "7F FF  7F FF", {0.0f, 0.0f}},
    };
    for (const auto& [type, bytes, samples] : cases) {
        std::array<float, 2> read{9, 9};
        AsioConvertToFloat(read, FromHex(bytes).data(), type);
        EXPECT_EQ(read, samples) << bytes;
    }
}

TEST(SampleConversion, InterleavesLeftFirstAndSaturates)
{
    int16_t frames[4];
    InterleaveToInt16(std::array{0.5f, 1.5f}, std::array{-1.0f, NAN}, frames);
    EXPECT_THAT(frames, testing::ElementsAre(16383, -32767, 32767, 0));
}

} // namespace
