#include "drawing_fixture.h"

#include "platform/files/files.h"
#include "platform/text/text.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

using Styles = DrawingFixture;

TEST_F(Styles, Pens)
{
    const std::pair<std::vector<Feed>, Pen> cases[] = {
        {{}, {kBlack, 2}},
        {{kRed, -1, "dot"}, {kRed, 2, DashStyle::Dot}},
        {{kRed, 0.5, "3"}, {kRed, 5, DashStyle::DashDot}},
        {{kRed, 1, "DashDotDot"}, {kRed, 10, DashStyle::DashDotDot}},
        {{kRed, 1, "Dash Dot"}, {kRed, 10, DashStyle::Solid}},
    };
    for (const auto& [feeds, pen] : cases)
        EXPECT_EQ(Add(Kind::Pen, feeds)->R2L_GetPen(NewId(), kZoom, 0), pen);
}

TEST_F(Styles, Fonts)
{
    const std::pair<std::vector<Feed>, Font> cases[] = {
        {{}, {"Arial", 10}},
        {{"Courier New", 1.5, "bold italic"}, {"Courier New", 15, Font::kBold | Font::kItalic}},
        {{"courier new", -2, "5"}, {"Arial", 10, Font::kBold | Font::kUnderline}},
        {{"Missing", 1, "Strikethrough", "Nothing Such, Arial Black, Arial"}, {"Arial Black", 10, Font::kStrikeOut}},
    };
    for (const auto& [feeds, font] : cases)
        EXPECT_EQ(Add(Kind::Font, feeds)->R2L_GetFont(NewId(), kZoom, 0), font) << font.family;
}

TEST_F(Styles, AFontKeepsItsFaceWhileNoneIsAskedFor)
{
    Probe& face = Probe::AddTo(*root, {}, {ConnectorType::String});
    CInst* font = Add(Kind::Font, {&face});
    for (const char* text : {"Times New Roman", ""}) {
        face.text = text;
        EXPECT_EQ(font->R2L_GetFont(NewId(), kZoom, 0)->family, "Times New Roman");
    }
}

TEST_F(Styles, StringFormats)
{
    using enum Alignment;
    const std::pair<std::vector<Feed>, StringFormat> cases[] = {
        {{}, {Near, Near, 0}},
        {{"nowrap vertical", "right", "bottom"}, {Far, Far, 4098}},
        {{"righttoleft", "Centre", "down"}, {Centre, Far, 1}},
        {{"16384", "2", "1"}, {Far, Centre, 16384}},
        {{"plain", "bottom", "77"}, {Near, Near, 0}},
    };
    for (const auto& [feeds, format] : cases)
        EXPECT_EQ(Add(Kind::StringFormat, feeds)->R2L_GetStringFormat(NewId(), 0), format);
}

TEST_F(Styles, AColourTakesTheLowBitsOfEachChannelAndGivesThemBack)
{
    CInst* colour = Add(Kind::IntToColour, {255, 300, -2, 7});
    CInst* split = Add(Kind::ColourToInt, {colour});
    std::vector<int> heard;
    for (int out = 0; out < 4; ++out) {
        Probe& probe = Listen(split, out);
        probe.onTrigger = [&](int id) { heard.push_back(probe.In(0).GetInt(id)); };
    }
    colour->L2R_Trigger(NewId(), 2);
    EXPECT_THAT(heard, testing::ElementsAre(255, 44, 254, 7));
    EXPECT_EQ(Add(Kind::ColourToInt)->Out(0).GetInt(NewId()), 0);
}

TEST_F(Styles, SystemFontsGivesOneListThreeWays)
{
    CInst* fonts = Add(Kind::SystemFonts);
    const StringArray* names = Listen(fonts).In(0).GetStringArray(NewId());
    const std::string text = fonts->Out(1).GetString(NewId());
    EXPECT_THAT(*names, testing::Contains("Arial"));
    EXPECT_THAT(text, testing::EndsWith(names->back() + "\r\n"));
    EXPECT_EQ(std::ranges::count(text, '\n'), std::ssize(*names));
    EXPECT_EQ(fonts->Out(2).GetInt(NewId()), std::ssize(*names));
}

TEST_F(Styles, SystemFontsFindsOneThatWasInstalledMeanwhile)
{
    CInst* fonts = Add(Kind::SystemFonts);
    const auto names = [&] { return fonts->Out(1).GetString(NewId()); };
    const ScratchFolder data;
    setenv("XDG_DATA_HOME", data.Path().c_str(), true);
    CreateFolders(data / "fonts");
    // The same font by another name, which it holds in bytes and in wide letters.
    const Bytes known = ReadFile("/usr/share/fonts/truetype/liberation/LiberationMono-Regular.ttf");
    using namespace std::string_view_literals;
    const std::string renamed = ReplaceAll(ReplaceAll(AsText(known), " Mono", " Nova"), "M\0o\0n\0o"sv, "N\0o\0v\0a"sv);
    WriteFile(data / "fonts/nova.ttf", AsBytes(renamed));

    EXPECT_THAT(names(), testing::Not(testing::HasSubstr("Liberation Nova")));
    fonts->L2R_Trigger(NewId(), 0);
    EXPECT_THAT(names(), testing::HasSubstr("Liberation Nova"));
    unsetenv("XDG_DATA_HOME");
}

} // namespace
