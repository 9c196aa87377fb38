#pragma once

#include "../kit/painter.h"

/// The examples' colours and letterings.
namespace look {

constexpr Colour kBackTop{0xFF262A31}, kBackBottom{0xFF15171B};
constexpr Colour kCard{0xFF2B2F37}, kCardEdge{0xFF3A404A};
constexpr Colour kWell{0xFF101216};
constexpr Colour kAmber{0xFFFFB02E}, kTeal{0xFF4FD1C5}, kViolet{0xFFB39DFF}, kSilver{0xFFE6E9EE}, kDim{0xFF8D96A5};

constexpr const char* kFromLeft = "nowrap,left,center";
constexpr const char* kFromRight = "nowrap,right,center";

constexpr Lettering kHeading{kDim, "Arial,1.3,bold", kFromLeft};
constexpr Lettering kLabel{kSilver, "Arial,1.45"};

} // namespace look
