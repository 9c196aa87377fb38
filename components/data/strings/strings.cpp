#include "components/data/strings/strings.h"

#include "platform/text/text.h"

namespace strings {

std::string UnlessTooLong(std::string joined)
{
    constexpr size_t kLongest = 16 << 20;
    return joined.size() <= kLongest ? std::move(joined) : "";
}

std::string Extract(std::string_view text, int position, int count)
{
    return std::string(HasIndex(text, position) ? text.substr(position, std::max(count, 0)) : "");
}

std::string Overwritten(std::string text, int position, std::string_view with)
{
    if (HasIndex(text, position))
        with.copy(&text[position], text.size() - position);
    return text;
}

int Find(std::string text, std::string wanted, bool matchCase, bool reverse)
{
    if (!matchCase) {
        text = ToUpper(text);
        wanted = ToUpper(wanted);
    }
    if (DifferInEncoding(text, wanted))
        wanted = InOtherEncoding(wanted);
    return wanted.empty() ? -1 : reverse ? text.rfind(wanted) : text.find(wanted);
}

std::string ToHex(int number)
{
    const std::string digits = Format("%X", number);
    return digits.size() % 2 ? '0' + digits : digits;
}

} // namespace strings
