#include "platform/text/encoding.h"

#include "platform/text/lines.h"

#include <QString>

#include <algorithm>
#include <optional>

namespace {

/// Windows-1252 is Latin-1 but for the 32 codes from 0x80. The five that it leaves open stand for themselves.
constexpr uint8_t kFirstSpecial = 0x80;
constexpr std::u16string_view kSpecials = u"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ";
static_assert(kSpecials.size() == 32);

char16_t CharacterOf(uint8_t byte)
{
    const size_t special = byte - kFirstSpecial;
    return special < kSpecials.size() ? kSpecials[special] : byte;
}

std::optional<uint8_t> ByteOf(char16_t character)
{
    if (const size_t special = kSpecials.find(character); special != kSpecials.npos)
        return kFirstSpecial + special;
    if (CharacterOf(character) == character)
        return character;
    return std::nullopt;
}

bool IsAscii(std::string_view text)
{
    return std::ranges::all_of(text, [](uint8_t byte) { return byte < kFirstSpecial; });
}

bool IsUtf8(std::string_view text)
{
    return QByteArrayView(text.data(), text.size()).isValidUtf8();
}

std::string EncodeUtf8(std::u16string_view characters)
{
    return QStringView(characters.data(), characters.size()).toUtf8().toStdString();
}

} // namespace

std::u16string DecodeText(std::string_view text)
{
    if (IsUtf8(text))
        return QString::fromUtf8(text.data(), text.size()).toStdU16String();

    std::u16string characters;
    for (const uint8_t byte : text)
        characters += CharacterOf(byte);
    return characters;
}

std::string EncodeText(std::u16string_view characters)
{
    if (std::ranges::all_of(characters, [](char16_t character) { return character < kFirstSpecial; }))
        return {characters.begin(), characters.end()}; // as nearly all code is
    std::string text;
    for (const char16_t character : characters) {
        const auto byte = ByteOf(character);
        if (!byte)
            return EncodeUtf8(characters);
        text += static_cast<char>(*byte);
    }
    return DecodeText(text) == characters ? text : EncodeUtf8(characters);
}

bool DifferInEncoding(std::string_view a, std::string_view b)
{
    return !IsAscii(a) && !IsAscii(b) && IsUtf8(a) != IsUtf8(b);
}

std::string JoinTexts(std::string text, std::string more)
{
    if (text.empty())
        return more;
    if (!DifferInEncoding(more, text))
        return std::move(text.append(more));

    // Where a schematic joins the bytes of "ł" one after the other, the first was taken for "Å". But behind
    // "ß" and "Ü" stands a quotation mark: only Syriac and N'Ko letters begin with the bytes of those two.
    const bool mayEndCharacter = more.size() == 1 && !text.ends_with("ß") && !text.ends_with("Ü");
    for (size_t start = text.size(), taken = 0; mayEndCharacter && start > 0 && taken < 3; ++taken) {
        start = CutBetweenCharacters(text, start - 1).size();
        const std::string end = EncodeText(DecodeText(text.substr(start))) + more;
        if (IsUtf8(end))
            return std::move(text.replace(start, text.npos, end));
    }
    return IsUtf8(more) ? ToUtf8(text) + more : std::move(text.append(ToUtf8(more)));
}

std::string JoinTexts(const std::vector<std::string>& texts, std::string_view between)
{
    std::string joined = JoinLines(texts, between);
    const auto isUtf8 = [](const std::string& text) { return !IsAscii(text) && IsUtf8(text); };
    if (IsUtf8(joined) || std::ranges::none_of(texts, isUtf8))
        return joined;
    std::vector<std::string> all;
    std::ranges::transform(texts, std::back_inserter(all), ToUtf8);
    return JoinLines(all, between);
}

bool ReadAlike(std::string_view a, std::string_view b)
{
    return a == b || (DifferInEncoding(a, b) && DecodeText(a) == DecodeText(b));
}

std::string InOtherEncoding(std::string_view text)
{
    std::string utf8 = ToUtf8(text);
    return utf8 == text ? EncodeText(DecodeText(text)) : utf8;
}

std::string_view WithoutByteOrderMark(std::string_view text)
{
    constexpr std::string_view kMark = "\uFEFF";
    return text.substr(text.starts_with(kMark) ? kMark.size() : 0);
}

std::string ToUtf8(std::string_view text)
{
    return EncodeUtf8(DecodeText(text));
}
