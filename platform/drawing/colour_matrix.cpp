#include "platform/drawing/colour_matrix.h"

#include <algorithm>

Colour ColourMatrix::Apply(Colour colour) const
{
    constexpr int kFull = 255;
    const int row[kSide] = {colour.Red(), colour.Green(), colour.Blue(), colour.Alpha(), kFull};
    const auto channel = [&](int column) {
        float sum = 0;
        for (int i = 0; i < kSide; ++i)
            sum += row[i] * entries[i * kSide + column];
        return sum > 0 ? static_cast<int>(std::min<float>(sum, kFull) + 0.5f) : 0;
    };
    return Colour::FromChannels(channel(3), channel(0), channel(1), channel(2));
}
