#include "platform/text/encoding.h"
#include "platform/text/text.h"
#include "support/time_limit.h"

#include <gtest/gtest.h>

TEST(Text, SplitsIntoTrimmedPieces)
{
    using Pieces = std::vector<std::string>;
    EXPECT_EQ(SplitString("a, b,\r\nc", ","), (Pieces{"a", "b", "c"}));
    EXPECT_EQ(SplitString("1\n2,\n3\r4", ","), (Pieces{"1", "2", "3", "4"}));
    EXPECT_EQ(SplitString("a;;b;", ";"), (Pieces{"a", "", "b", ""}));
    EXPECT_EQ(SplitString(" whole ", ","), Pieces{"whole"});
    EXPECT_EQ(SplitString(" ", ","), Pieces{});
    EXPECT_EQ(SplitString("a,b\r\n", ","), (Pieces{"a", "b", ""}));
    EXPECT_EQ(SplitString("a,b\r\n", ",", TrailingSpace::Drop), (Pieces{"a", "b"}));
}

TEST(Text, ReadsAsBeforeWhereItIsJoined)
{
    const std::u16string_view texts[] = {u"Größe: ", u"„MENÜ“", u"20 °C", u"∞ dB", u"dźwięk", u"góra", u"😀", u"plain"};
    for (const auto before : texts) {
        for (const auto after : texts) {
            const std::u16string both = std::u16string(before).append(after);
            EXPECT_EQ(DecodeText(JoinTexts(EncodeText(before), EncodeText(after))), both);

            std::string joined;
            for (const char byte : EncodeText(both))
                joined = JoinTexts(joined, {byte});
            EXPECT_EQ(DecodeText(joined), both);
        }
    }
    EXPECT_EQ(JoinTexts("„Spaß", "\x93"), "„Spaß“");
    EXPECT_EQ(JoinTexts("„MENÜ", "\x93"), "„MENÜ“");
}

TEST(Text, GrowsByACharacterWithoutBeingConvertedAgain)
{
    std::string text(1 << 20, ' ');
    text += "∞";
    const std::clock_t start = std::clock();
    for (int i = 0; i < 500; ++i)
        text = JoinTexts(std::move(text), "\xE4");
    EXPECT_LT(std::clock() - start, kASecondOfWork);
}

TEST(Text, IsStoredInTheCodePageWhereItFits)
{
    const std::pair<std::u16string, std::string> cases[] = {
        {u"plain", "plain"},
        {u"Größe €", "Gr\xF6\xDF\x65 \x80"},
        {u"2π", "2π"},
        {u"Ã¤", "Ã¤"}, // in the code page these two would read back as "ä"
    };
    for (const auto& [characters, stored] : cases) {
        EXPECT_EQ(EncodeText(characters), stored);
        EXPECT_EQ(DecodeText(stored), characters);
    }
}
