#include "engine/offline/midi_file.h"
#include "platform/files/files.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

// Format 1, 96 ticks a beat. The first track doubles the tempo after one beat; a foreign chunk lies between the tracks.
const Bytes kSong = FromHex("4D546864 00000006 0001 0002 0060"
                            "4D54726B 0000000B  60 FF 51 03 03D090  00 FF 2F 00"
                            "58464948 00000002  1234"
                            "4D54726B 0000001F"
                            "  00 C1 05"       // program change
                            "  30 91 3C 64"    // half a beat on
                            "  00 FF 01 01 41" // a text
                            "  8110 3C 00"     // running status, one and a half beats on
                            "  00 F0 02 7E 7F" // system exclusive, in two packets
                            "  60 F7 03 06 01 F7"
                            "  00 FF 2F 00");

MATCHER_P2(Is, seconds, hex, "")
{
    return std::abs(arg.seconds - seconds) < 1e-9 && arg.bytes == FromHex(hex);
}

TEST(MidiFile, MergesTracksUnderTheTempoMap)
{
    EXPECT_THAT(ParseMidiFile(kSong), testing::ElementsAre(Is(0, "C1 05"), Is(0.25, "91 3C 64"), Is(0.75, "91 3C 00"),
                                                           Is(1.0, "F0 7E 7F 06 01 F7")));
}

TEST(MidiFile, CountsInFramesWhenTheHeaderSaysSo)
{
    const Bytes song = FromHex("4D546864 00000006 0000 0001 E728  4D54726B 00000005  8374 90 3C 64");
    EXPECT_THAT(ParseMidiFile(song), testing::ElementsAre(Is(0.5, "90 3C 64")));
}

TEST(MidiFile, RefusesAFileThatEndsEarlyOrHasNoTimeBase)
{
    for (size_t length = 0; length < kSong.size(); ++length)
        EXPECT_THROW(ParseMidiFile(ByteSpan(kSong).first(length)), FileError) << length;
    EXPECT_THROW(ParseMidiFile(FromHex("4D546864 00000006 0000 0000 0000")), FileError);
}

} // namespace
