#pragma once

#include "platform/drawing/colour.h"

#include <array>

/// Takes a colour, as the row (red, green, blue, alpha, 1) with channels from 0 to 1, to another.
struct ColourMatrix {
    static constexpr int kSide = 5;

    /// Row by row; the identity.
    std::array<float, kSide * kSide> entries{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1};

    Colour Apply(Colour colour) const;
    bool operator==(const ColourMatrix&) const = default;
};
