#include "model/texts/typed_texts.h"

#include "model/texts/style_words.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <utility>

namespace {

constexpr std::pair<std::string_view, Colour> kColourWords[] = {
    {"BLACK", {0xFF000000}}, {"WHITE", {0xFFFFFFFF}},  {"RED", {0xFFFF0000}},  {"GREEN", {0xFF00FF00}},
    {"BLUE", {0xFF0000FF}},  {"YELLOW", {0xFFFFFF00}}, {"GREY", {0xFF808080}},
};
constexpr int kTranslucent = 0x80;

Colour ParseChannels(std::string_view text)
{
    while (text.starts_with('('))
        text.remove_prefix(1);
    while (text.ends_with(')'))
        text.remove_suffix(1);
    const StringArray fields = SplitString(text, ":", TrailingSpace::Drop);
    if (fields.size() != 4)
        return kWhite;
    const auto channel = [&](int index) { return std::clamp(LeadingInt(fields[index]), 0, 255); };
    return Colour::FromChannels(channel(0), channel(1), channel(2), channel(3));
}

} // namespace

StringArray ParseListText(std::string_view text)
{
    return SplitString(text, ",", TrailingSpace::Drop);
}

Colour ParseColourText(std::string_view text)
{
    if (text.starts_with('('))
        return ParseChannels(text);

    std::string word = ToUpper(text);
    const bool translucent = word.starts_with('T');
    word.erase(0, translucent);
    for (const auto& [name, colour] : kColourWords)
        if (word == name)
            return translucent ? colour.WithAlpha(kTranslucent) : colour;
    return kWhite;
}

std::string ToColourText(Colour colour)
{
    return Format("(%d:%d:%d:%d)", colour.Alpha(), colour.Red(), colour.Green(), colour.Blue());
}

Pen ParsePenText(std::string_view text)
{
    const StringArray fields = ParseListText(text);
    Pen pen{.width = 0.2f};
    if (fields.size() > 0)
        pen.colour = ParseColourText(fields[0]);
    if (fields.size() > 1)
        pen.width = LeadingReal(fields[1]);
    if (fields.size() > 2)
        pen.dash = ParseDashStyle(fields[2]);
    return pen;
}

Font ParseFontText(std::string_view text)
{
    const StringArray fields = ParseListText(text);
    Font font{.size = 1};
    if (fields.size() > 1) {
        font.family = fields[0];
        font.size = LeadingReal(fields[1]);
    }
    if (fields.size() > 2)
        font.style = ParseFontStyle(fields[2]);
    return font;
}

StringFormat ParseFormatText(std::string_view text)
{
    StringArray fields = ParseListText(text);
    fields.resize(3);
    return ParseStringFormat(fields[0], fields[1], fields[2]);
}

RectF ParseAreaText(std::string_view text)
{
    const auto next = [&]() -> float {
        const size_t comma = text.find(',');
        if (comma == text.npos)
            return 0;
        return LeadingReal(std::exchange(text, text.substr(comma + 1)).substr(0, comma));
    };
    return {next(), next(), next(), static_cast<float>(LeadingReal(text))};
}
