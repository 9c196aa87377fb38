#include "components/data/strings/strings.h"

#include "platform/text/text.h"

namespace strings {

std::string Joined(std::string first, std::string_view second)
{
    // A loop that joins a text to itself doubles it every round, and is out of memory long before it is out of repeats.
    constexpr size_t kLongest = 16 << 20;
    return first.size() + second.size() <= kLongest ? std::move(first.append(second)) : "";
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
    return wanted.empty() ? -1 : reverse ? text.rfind(wanted) : text.find(wanted);
}

std::string ToHex(int number)
{
    const std::string digits = Format("%X", number);
    return digits.size() % 2 ? '0' + digits : digits;
}

} // namespace strings
