#include "asm/reading/text_stop.h"

#include <algorithm>

TextStop TextStop::At(std::string_view text, int offset)
{
    constexpr size_t kLongestQuote = 60;
    std::string_view quote = text.substr(offset, kLongestQuote);
    quote = quote.substr(0, quote.find_first_of("\r\n"));
    if (const size_t semicolon = quote.find(';'); semicolon != quote.npos)
        quote = quote.substr(0, semicolon + 1);
    const int line = 1 + std::ranges::count(text.substr(0, offset), '\n');
    return {offset, line, std::string(quote)};
}

std::string TextStop::Describe() const
{
    return "line " + std::to_string(line) + ": \"" + statement + "\" is not understood";
}
