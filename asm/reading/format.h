#pragma once

/// What colours a text has, as far as it was understood.

#include <cstdint>

/// As 0xRRGGBB.
enum class CodeColour : uint32_t {
    Black = 0x000000,
    Blue = 0x0000FF,
    DarkOlive = 0x404000,
    Green = 0x008000,
    Lime = 0x00FF00,
    Magenta = 0xFF00FF,
    Maroon = 0x800000,
    Olive = 0x808000,
    Red = 0xFF0000,
    White = 0xFFFFFF,
    Yellow = 0xFFFF00,
};

/// The bytes from `start` up to `end` have this colour, unless a later span of the list says otherwise.
struct CFormat {
    int start;
    int end;
    CodeColour colour;

    bool operator==(const CFormat&) const = default;
};
