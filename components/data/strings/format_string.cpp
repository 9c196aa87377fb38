#include "components/data/strings/format_string.h"

#include "platform/text/numbers.h"
#include "platform/text/text.h"

namespace {

/// Of a width, and of a precision.
constexpr size_t kMostDigits = 3;

/// Cuts off the characters at the front that are among the given ones.
std::string_view TakeRun(std::string_view& text, std::string_view among, size_t most = std::string_view::npos)
{
    const std::string_view run = text.substr(0, std::min(text.find_first_not_of(among), most));
    text.remove_prefix(run.size());
    return run;
}

/// Takes what follows a percent sign. A schematic's format never reaches printf as it is: this builds one from the
/// pieces that it knows, and hands over the kind of number that the conversion wants.
std::optional<std::string> Convert(std::string_view& rest, double value)
{
    std::string conversion = "%";
    conversion += TakeRun(rest, "-+ #0");
    conversion += TakeRun(rest, "0123456789", kMostDigits);
    if (!TakeRun(rest, ".", 1).empty())
        conversion.append(".").append(TakeRun(rest, "0123456789", kMostDigits));
    TakeRun(rest, "hlL", 2); // the number's size, which is this code's to choose

    if (const auto letter = TakeRun(rest, "fFeEgGaA", 1); !letter.empty())
        return Format(conversion.append(letter).c_str(), value);
    if (const auto letter = TakeRun(rest, "diuxXoc", 1); !letter.empty())
        return Format(conversion.append(letter).c_str(), TruncateToInt(value));
    return std::nullopt;
}

std::string FormatNumber(std::string_view format, double value)
{
    std::string text;
    bool converted = false;
    for (size_t percent; (percent = format.find('%')) != format.npos;) {
        text += format.substr(0, percent);
        format.remove_prefix(percent + 1);
        if (!TakeRun(format, "%", 1).empty()) {
            text += '%';
            continue;
        }
        const auto number = Convert(format, value);
        if (!number || std::exchange(converted, true))
            return {};
        text += *number;
    }
    return text.append(format);
}

} // namespace

void CInstFormatString::Compute(int id)
{
    m_value.clear(); // a format that comes round a loop must not grow by what was there
    if (In(kValue).IsLinked())
        m_value = FormatValue(id);
    if (m_value.empty()) // its sources may have had nothing yet, so the next pull asks again
        Forget();
}

std::string CInstFormatString::FormatValue(int id) const
{
    const std::string format = In(kFormat).GetString(id);
    CInstInput& value = In(kValue);
    switch (value.GetFirstSourceType()) {
    case ConnectorType::Float: return FormatNumber(format, value.GetFloat(id));
    case ConnectorType::Int: return FormatNumber(format, value.GetInt(id));
    default: return FormatNumber(format, TruncateToInt(value.GetFloat(id)));
    }
}
