#include "platform/text/numbers.h"

#include "platform/text/text.h"

#include <algorithm>
#include <charconv>
#include <clocale>
#include <cstdlib>
#include <limits>

namespace {

/// from_chars takes no plus sign.
std::string_view WithoutPlus(std::string_view text)
{
    return text.starts_with('+') && !text.starts_with("+-") ? text.substr(1) : text;
}

template <class Number>
std::optional<Number> ParseWhole(std::string_view text)
{
    text = WithoutPlus(text);
    Number number{};
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    return error == std::errc{} && end == text.end() ? std::optional(number) : std::nullopt;
}

/// Ends before any letter that would make an infinity, a not-a-number or a hexadecimal number of it.
std::string_view DecimalPrefix(std::string_view text)
{
    return text.substr(0, text.find_first_not_of("+-.0123456789eE"));
}

} // namespace

int32_t LeadingInt(std::string_view text)
{
    using Limits = std::numeric_limits<int32_t>;
    text = WithoutPlus(TrimLeft(text));
    int32_t number = 0;
    if (std::from_chars(text.begin(), text.end(), number).ec == std::errc::result_out_of_range)
        return text.starts_with('-') ? Limits::min() : Limits::max();
    return number;
}

double LeadingReal(std::string_view text)
{
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return strtod_l(std::string(DecimalPrefix(TrimLeft(text))).c_str(), nullptr, plain);
}

std::optional<int32_t> ParseInt(std::string_view text)
{
    return ParseWhole<int32_t>(text);
}

std::optional<double> ParseReal(std::string_view text)
{
    return DecimalPrefix(text) == text ? ParseWhole<double>(text) : std::nullopt;
}
