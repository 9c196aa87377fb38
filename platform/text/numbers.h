#pragma once

#include <cstdint>
#include <emmintrin.h>
#include <optional>
#include <string_view>

/// Towards zero, as the processor does it: 0x80000000 for what doesn't fit or isn't a number.
inline int32_t TruncateToInt(double value)
{
    return _mm_cvttsd_si32(_mm_set_sd(value));
}

/// The decimal number that a text begins with, after any white space; 0 when there is none. No locale has a say.
/// An integer that doesn't fit becomes the nearest that does.
int32_t LeadingInt(std::string_view text);
double LeadingReal(std::string_view text);

/// The same for a text that must be one number and nothing else.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<double> ParseReal(std::string_view text);
