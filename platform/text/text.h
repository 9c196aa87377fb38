#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Text is bytes. These functions know no encoding, for which see encoding.h, and no locale.

/// printf into a string. Numbers always have a decimal point: see Application.
[[gnu::format(printf, 1, 2)]] std::string Format(const char* format, ...);

std::string_view TrimLeft(std::string_view text);
std::string_view TrimRight(std::string_view text);
std::string_view Trim(std::string_view text);

/// Only the letters of ASCII change.
std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

enum class TrailingSpace { Keep, Drop };

/// The trimmed pieces between the separators; none for an empty text. A line break counts as a comma, so one at the
/// very end gives a last, empty piece unless trailing space is dropped first.
std::vector<std::string> SplitString(std::string_view text, std::string_view separator,
                                     TrailingSpace trailing = TrailingSpace::Keep);
