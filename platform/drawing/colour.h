#pragma once

#include <cstdint>

/// A colour as one word, 0xAARRGGBB. Alpha is straight: the other channels are not multiplied by it.
struct Colour {
    std::uint32_t argb = 0xFF000000;

    /// Only the low eight bits of each channel count.
    static constexpr Colour FromChannels(int alpha, int red, int green, int blue)
    {
        const auto byte = [](int channel) { return static_cast<std::uint32_t>(channel) & 0xFF; };
        return {byte(alpha) << 24 | byte(red) << 16 | byte(green) << 8 | byte(blue)};
    }

    constexpr int Alpha() const { return static_cast<int>(argb >> 24); }
    constexpr int Red() const { return static_cast<int>(argb >> 16 & 0xFF); }
    constexpr int Green() const { return static_cast<int>(argb >> 8 & 0xFF); }
    constexpr int Blue() const { return static_cast<int>(argb & 0xFF); }

    constexpr Colour WithAlpha(int alpha) const { return FromChannels(alpha, Red(), Green(), Blue()); }

    constexpr bool operator==(const Colour&) const = default;
};

inline constexpr Colour kBlack{0xFF000000};
inline constexpr Colour kWhite{0xFFFFFFFF};
inline constexpr Colour kTransparent{0x00000000};
