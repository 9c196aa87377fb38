#include "platform/text/text.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace {

constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";

std::string ShiftLetters(std::string_view text, char fromA, char toA)
{
    std::string shifted(text);
    for (char& c : shifted)
        if (c >= fromA && c < fromA + 26)
            c += toA - fromA;
    return shifted;
}

} // namespace

std::string Format(const char* format, ...)
{
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);

    char small[128];
    const size_t length = std::max(std::vsnprintf(small, sizeof small, format, arguments), 0);
    std::string text(small, std::min(length, sizeof small));
    if (length >= sizeof small) {
        text.resize(length);
        std::vsnprintf(text.data(), length + 1, format, again);
    }

    va_end(again);
    va_end(arguments);
    return text;
}

std::string_view TrimLeft(std::string_view text)
{
    return text.substr(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
}

std::string_view TrimRight(std::string_view text)
{
    return text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
}

std::string_view Trim(std::string_view text)
{
    return TrimLeft(TrimRight(text));
}

std::string ToUpper(std::string_view text)
{
    return ShiftLetters(text, 'a', 'A');
}

std::string ToLower(std::string_view text)
{
    return ShiftLetters(text, 'A', 'a');
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to)
{
    std::string replaced;
    for (size_t at; !from.empty() && (at = text.find(from)) != text.npos; text.remove_prefix(at + from.size()))
        replaced.append(text.substr(0, at)).append(to);
    return replaced.append(text);
}

std::vector<std::string> SplitString(std::string_view text, std::string_view separator, TrailingSpace trailing)
{
    if (trailing == TrailingSpace::Drop)
        text = TrimRight(text);
    std::string oneLine;
    if (text.find('\r') != text.npos || text.find('\n') != text.npos) {
        const std::string lines = ReplaceAll(ReplaceAll(text, "\r\n", "\n"), "\r", "\n");
        text = oneLine = ReplaceAll(ReplaceAll(lines, ",\n", ","), "\n", ",");
    }

    std::string_view rest = Trim(text);
    if (rest.empty())
        return {};

    std::vector<std::string> pieces;
    if (separator.size() == 1)
        pieces.reserve(std::ranges::count(rest, separator.front()) + 1);
    for (size_t at; !separator.empty() && (at = rest.find(separator)) != rest.npos;) {
        pieces.emplace_back(Trim(rest.substr(0, at)));
        rest.remove_prefix(at + separator.size());
    }
    pieces.emplace_back(Trim(rest));
    return pieces;
}
