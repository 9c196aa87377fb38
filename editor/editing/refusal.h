#pragma once

#include "platform/drawing/geometry.h"

#include <stdexcept>

/// Why an edit can't be made, in words for the user. The schematic is then as it was.
class Refusal : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

/// The positions that a record has room for.
inline constexpr Rect kGrid{0, 0, 255, 255};

inline Point OnGridOrRefused(Point at)
{
    if (!kGrid.Contains(at))
        throw Refusal("There is no room for that: a schematic is 256 squares each way.");
    return at;
}
