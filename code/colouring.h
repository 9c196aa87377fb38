#pragma once

/// Syntax colouring. Each language is read up to the first place that doesn't fit; the rest gets no span.

#include "asm/reading/format.h"

#include <string_view>
#include <vector>

std::vector<CFormat> FormatAsmCode(std::string_view text);
std::vector<CFormat> FormatEasyCode(std::string_view text);
std::vector<CFormat> FormatEventCode(std::string_view text);
