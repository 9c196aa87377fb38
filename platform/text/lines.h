#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Without their ends, which are line feeds with or without a return before them. No empty one follows the last end.
std::vector<std::string> SplitLines(std::string_view text);

/// Nothing stands behind the last.
std::string JoinLines(const std::vector<std::string>& lines, std::string_view between = "\r\n");
