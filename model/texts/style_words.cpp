#include "model/texts/style_words.h"

#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <span>

namespace {

template <class T>
struct Word {
    std::string_view text;
    T meaning;
};

constexpr Word<DashStyle> kDashStyles[] = {
    {"1", DashStyle::Dash},       {"DASH", DashStyle::Dash},
    {"2", DashStyle::Dot},        {"DOT", DashStyle::Dot},
    {"3", DashStyle::DashDot},    {"DASHDOT", DashStyle::DashDot},
    {"4", DashStyle::DashDotDot}, {"DASHDOTDOT", DashStyle::DashDotDot},
};
constexpr Word<unsigned> kFontStyles[] = {
    {"BOLD", Font::kBold},
    {"ITALIC", Font::kItalic},
    {"UNDERLINE", Font::kUnderline},
    {"STRIKE", Font::kStrikeOut},
};
constexpr Word<unsigned> kFormatFlags[] = {
    {"RIGHTTO", StringFormat::kRightToLeft},
    {"VERT", StringFormat::kVertical},
    {"NOWRAP", StringFormat::kNoWrap},
};
constexpr Word<Alignment> kHorizontal[] = {
    {"CENT", Alignment::Centre},
    {"RIGHT", Alignment::Far},
    {"FAR", Alignment::Far},
};
constexpr Word<Alignment> kVertical[] = {
    {"CENT", Alignment::Centre},
    {"BOTT", Alignment::Far},
    {"DOWN", Alignment::Far},
    {"FAR", Alignment::Far},
};

unsigned ParseBits(std::string_view text, std::span<const Word<unsigned>> words)
{
    if (const int number = LeadingInt(text))
        return number;

    const std::string upper = ToUpper(text);
    unsigned bits = 0;
    for (const auto& [word, bit] : words)
        if (upper.find(word) != upper.npos)
            bits |= bit;
    return bits;
}

Alignment ParseAlignment(std::string_view text, std::span<const Word<Alignment>> words)
{
    if (const int number = LeadingInt(text))
        return number == 1 ? Alignment::Centre : number == 2 ? Alignment::Far : Alignment::Near;

    const std::string upper = ToUpper(text);
    for (const auto& [word, alignment] : words)
        if (upper.find(word) != upper.npos)
            return alignment;
    return Alignment::Near;
}

} // namespace

DashStyle ParseDashStyle(std::string_view text)
{
    const std::string upper = ToUpper(text);
    for (const auto& [word, style] : kDashStyles)
        if (upper == word)
            return style;
    return DashStyle::Solid;
}

unsigned ParseFontStyle(std::string_view text)
{
    return ParseBits(text, kFontStyles);
}

StringFormat ParseStringFormat(std::string_view flags, std::string_view horizontal, std::string_view vertical)
{
    return {ParseAlignment(horizontal, kHorizontal), ParseAlignment(vertical, kVertical),
            ParseBits(flags, kFormatFlags)};
}
