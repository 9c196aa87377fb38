#pragma once

/// Syntax colouring. Each language is read up to the first place that doesn't fit; the rest gets no span.

#include <cstdint>
#include <string_view>
#include <vector>

/// As 0xRRGGBB.
enum class CodeColour : uint32_t {
    Black = 0x000000,
    Blue = 0x0000FF,
    DarkOlive = 0x404000,
    Green = 0x008000,
    Magenta = 0xFF00FF,
    Maroon = 0x800000,
    Olive = 0x808000,
    Red = 0xFF0000,
};

/// The bytes from `start` up to `end` have this colour, unless a later span of the list says otherwise.
struct CFormat {
    int start;
    int end;
    CodeColour colour;

    bool operator==(const CFormat&) const = default;
};

std::vector<CFormat> FormatAsmCode(std::string_view text);
std::vector<CFormat> FormatEasyCode(std::string_view text);
std::vector<CFormat> FormatEventCode(std::string_view text);
