#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Where bytes become characters and back.

/// Valid UTF-8 is read as UTF-8, anything else as Windows-1252.
std::u16string DecodeText(std::string_view text);

/// Windows-1252 where every character fits and the bytes read back as the same characters, else UTF-8.
std::string EncodeText(std::u16string_view characters);

/// Whether the byte stands within a character of UTF-8, where no text must be cut.
constexpr bool ContinuesCharacter(char byte)
{
    return (byte & 0xC0) == 0x80;
}

/// Its beginning, of so many bytes at most.
constexpr std::string_view CutBetweenCharacters(std::string_view text, size_t longest)
{
    while (longest > 0 && longest < text.size() && ContinuesCharacter(text[longest]))
        --longest;
    return text.substr(0, longest);
}

/// Not if one of them is ASCII, which is the same in both.
bool DifferInEncoding(std::string_view a, std::string_view b);

/// One behind the other. Where some are in UTF-8 and others in Windows-1252, all become UTF-8.
std::string JoinTexts(std::string text, std::string more);
std::string JoinTexts(const std::vector<std::string>& texts, std::string_view between = "\r\n");

/// Whether they have the same characters. "ó" is UTF-8 in the list "dół,góra", and is not where it is typed alone.
bool ReadAlike(std::string_view a, std::string_view b);

/// UTF-8 becomes Windows-1252 if that has all characters, and the reverse: to look for a text in many others.
std::string InOtherEncoding(std::string_view text);

/// Some editors put one in front of a file.
std::string_view WithoutByteOrderMark(std::string_view text);

/// The same text as a terminal or the file system wants it.
std::string ToUtf8(std::string_view text);
