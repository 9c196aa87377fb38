#pragma once

#include "platform/drawing/colour.h"
#include "platform/drawing/geometry.h"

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

/// What a body casts, and how many grid squares away.
inline constexpr Colour kShadow{0x80808080};
inline constexpr PointF kShadowOffset{0.4f, 0.4f};

} // namespace palette
