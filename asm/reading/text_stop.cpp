#include "asm/reading/text_stop.h"

#include "platform/text/encoding.h"

#include <algorithm>

std::string InQuotes(std::string_view words, size_t longest)
{
    std::string quote = ToUtf8(words);
    while (longest < quote.size() && ContinuesCharacter(quote[longest]))
        ++longest;
    quote.resize(std::min(longest, quote.size()));
    return '"' + quote + '"';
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
