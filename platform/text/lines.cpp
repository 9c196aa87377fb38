#include "platform/text/lines.h"

#include <algorithm>

std::vector<std::string> SplitLines(std::string_view text)
{
    std::vector<std::string> lines;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n'));
        lines.emplace_back(line.substr(0, line.size() - line.ends_with('\r')));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    }
    return lines;
}

std::string JoinLines(const std::vector<std::string>& lines, std::string_view between)
{
    std::string text;
    for (const std::string& line : lines)
        text.append(&line == &lines.front() ? "" : between).append(line);
    return text;
}
