#include "platform/drawing/graphics.h"
#include "platform/drawing/labels.h"
#include "support/screen/pictures.h"

#include <gmock/gmock.h>

namespace {

constexpr float kPadding = 1.0f / 3;
constexpr float kLineSpacing = 1.149f;

Rect InkOfText(std::string_view text, const RectF& box, const StringFormat& format, const Font& font = {"Arial", 12})
{
    return InkOf(Drawn({200, 200}, [&](Graphics& g) { g.DrawString(text, font, kBlack, box, format); }));
}

TEST(DrawnText, HasThePublishedWidthsAtEverySize)
{
    const struct {
        const char* text;
        const char* family;
        unsigned style;
        float ems;
    } cases[] = {
        {"Hello", "Arial", Font::kRegular, 0.722f + 0.556f + 2 * 0.222f + 0.556f},
        {"Hello", "No Such Face", Font::kRegular, 2.278f},
        {"Hello", "Arial", Font::kBold, 0.722f + 0.556f + 2 * 0.278f + 0.611f},
        {"Hello", "Courier New", Font::kRegular, 5 * 0.600f},
        {"Hello", "Times New Roman", Font::kRegular, 0.722f + 0.444f + 2 * 0.278f + 0.500f},
        {"AV", "Arial", Font::kRegular, 2 * 0.667f},
        {"\x80\xB5", "Arial", Font::kRegular, 0.556f + 0.576f}, // euro and micro in Windows-1252
    };
    for (const auto& [text, family, style, ems] : cases) {
        for (const float size : {4.4f, 8.8f, 9.3f, 17.6f, 300.0f})
            EXPECT_NEAR(MeasureString(text, {family, size, style}).width / size, ems + kPadding, 0.003) << family;
    }
}

TEST(DrawnText, BreaksIntoLines)
{
    const Font font{"Arial", 10};
    const auto lines = [&](std::string_view text, SizeF box, unsigned flags = 0) {
        return MeasureString(text, font, box, {.flags = flags}).height / (kLineSpacing * font.size);
    };
    EXPECT_NEAR(lines("one two three", {30, 0}), 3, 0.01);
    EXPECT_NEAR(lines("one two three", {30, 15}), 2, 0.01) << "lines that begin below the box are dropped";
    EXPECT_NEAR(lines("one two three", {30, 0}, StringFormat::kNoWrap), 1, 0.01);
    EXPECT_NEAR(lines(std::string(10000, 'W'), {30, 0}, StringFormat::kNoWrap), 1, 0.01);
    EXPECT_NEAR(lines("one two three", MeasureString("one two three", font)), 1, 0.01);
    EXPECT_NEAR(lines("one\r\n\r\nthree\r\n", {}), 3, 0.01);
    EXPECT_NEAR(lines("WWWW", {25, 0}), 2, 0.01) << "a word that is too long is broken";
}

TEST(DrawnText, AlignsInItsBox)
{
    using enum Alignment;
    const struct {
        StringFormat format;
        Point centre;
    } cases[] = {
        {{Near, Near}, {56, 57}},
        {{Centre, Centre}, {100, 100}},
        {{Far, Far}, {144, 143}},
        {{Near, Far, StringFormat::kRightToLeft}, {144, 143}},
        {{Far, Near, StringFormat::kVertical}, {57, 144}},
        {{Near, Near, StringFormat::kVertical | StringFormat::kRightToLeft}, {143, 56}},
    };
    for (const auto& [format, centre] : cases) {
        const Rect ink = InkOfText("H", {50, 50, 100, 100}, format);
        EXPECT_NEAR(ink.Centre().x, centre.x, 1) << format.flags;
        EXPECT_NEAR(ink.Centre().y, centre.y, 1) << format.flags;
    }
}

TEST(DrawnText, IsClippedToItsBoxUnlessAskedOtherwise)
{
    const RectF box{10, 10, 20, 20};
    EXPECT_EQ(InkOfText("________", box, {.flags = StringFormat::kNoWrap}).Right(), 30);
    EXPECT_GT(InkOfText("________", box, {.flags = StringFormat::kNoWrap | StringFormat::kNoClip}).Right(), 60);
}

TEST(DrawnText, IsUnderlinedAndStruckOut)
{
    const auto ink = [](unsigned style) { return InkOfText(". .", {}, {}, {"Arial", 40, style}); };
    EXPECT_GT(ink(Font::kUnderline).Bottom(), ink(Font::kRegular).Bottom() + 2);
    EXPECT_LT(ink(Font::kStrikeOut).y, ink(Font::kRegular).y - 2);
}

TEST(DrawnText, LooksTheSameAfterTheCachesHaveTurnedOver)
{
    const auto picture = [](float size) {
        return Drawn({60, 30}, [&](Graphics& g) { g.DrawStringAt("Gain", {"Arial", size}, kBlack, {}); });
    };
    const Image first = picture(12);
    for (int step = 1; step < 150; ++step)
        EXPECT_NE(picture(12 + 0.1f * step), first);
    EXPECT_EQ(picture(12), first);
}

TEST(Fonts, TheFamiliesThatSchematicsRelyOnAreListed)
{
    EXPECT_THAT(FontFamilies(), testing::IsSupersetOf({"Arial", "Arial Black", "Courier New", "Times New Roman"}));
    EXPECT_FALSE(HasFontFamily("arial"));
    EXPECT_EQ(MeasureString("mill", {"courier new"}), MeasureString("mill", {"Courier New"}));
}

TEST(NameTag, OverhangsEvenlyWhenTheTextIsWiderThanTheComponent)
{
    const auto left = [](int width) {
        return InkOf(Drawn({200, 50}, [&](Graphics& g) { DrawNameTag(g, "Hello", {100, 20}, 20, width); })).x;
    };
    EXPECT_EQ(left(60), 99);
    EXPECT_EQ(left(12), 79) << "the text is 52 wide";
}

} // namespace
