#include "platform/files/archive.h"
#include "support/fixtures.h"

#include <gtest/gtest.h>

TEST(Archive, PrefixesTextWithTheShortestLength)
{
    const std::pair<size_t, std::string> cases[] = {
        {0, "00"},
        {254, "fe"},
        {255, "ffff00"},
        {300, "ff2c01"},
        {65533, "fffdff"},
        {65534, "fffffffeff0000"},
        {70000, "ffffff70110100"},
    };
    for (const auto& [length, prefix] : cases) {
        const std::string text(length, 'x');
        ArchiveWriter writer;
        writer.WriteText(text);
        const ByteSpan written = writer.Written();
        EXPECT_EQ(ToHex(written.first(written.size() - length)), prefix);
        EXPECT_EQ(ArchiveReader(written).ReadText(), text);
    }
}

TEST(Archive, ReadsWideText)
{
    EXPECT_EQ(ArchiveReader(FromHex("ff feff 03 4100 e400 ac20")).ReadText(), "A\xE4\x80");
    EXPECT_EQ(ArchiveReader(FromHex("ff feff 01 c003")).ReadText(), "π");
}

TEST(Archive, NumbersAreLittleEndianAndPacked)
{
    ArchiveWriter writer;
    writer.WriteU8(1);
    writer.WriteU16(0x0203);
    writer.WriteI32(-2);
    writer.WriteFloat(0.5f);
    EXPECT_EQ(writer.Written(), FromHex("01 0302 feffffff 0000003f"));
}

TEST(Archive, RefusesWhatIsNotThere)
{
    for (const char* text :
         {"", "05 4142", "ff 01", "ff ffff ffffffff 41", "ff feff ff ffff 00000080", "ff feff ff feff 00"})
        EXPECT_THROW(ArchiveReader(FromHex(text)).ReadText(), ArchiveError) << text;
    EXPECT_THROW(ArchiveReader(FromHex("010203")).ReadI32(), ArchiveError);

    for (const char* count : {"ffffffff 00000000", "02000000 00000000", "00000040 00000000"})
        EXPECT_THROW(ArchiveReader(FromHex(count)).ReadCount(4), ArchiveError) << count;
    EXPECT_EQ(ArchiveReader(FromHex("01000000 00000000")).ReadCount(4), 1);
}
