#pragma once

#include "platform/drawing/colour.h"

/// The colours of the symbols.
namespace palette {

inline constexpr Colour kGrey{0xFF808080};
inline constexpr Colour kBoxGrey{0xFF606060};
inline constexpr Colour kDarkGrey{0xFF404040};
inline constexpr Colour kBrownGrey{0xFF645A50};
inline constexpr Colour kGreen{0xFF006000};
inline constexpr Colour kOlive{0xFF606000};
inline constexpr Colour kRed{0xFF600000};
inline constexpr Colour kDarkRed{0xFF400000};
inline constexpr Colour kBlue{0xFF0000FF};
inline constexpr Colour kSlate{0xFF404080};

} // namespace palette
