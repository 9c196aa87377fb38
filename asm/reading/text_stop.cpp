#include "asm/reading/text_stop.h"

#include <algorithm>

std::string InQuotes(std::string_view words)
{
    constexpr size_t kLongestQuote = 60;
    return '"' + std::string(words.substr(0, kLongestQuote)) + '"';
}

TextStop TextStop::At(std::string_view text, int offset, std::string reason)
{
    const int line = 1 + std::ranges::count(text.substr(0, offset), '\n');
    return {offset, line, std::move(reason)};
}

std::string TextStop::Describe() const
{
    return "line " + std::to_string(line) + ": " + reason;
}
