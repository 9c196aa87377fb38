#pragma once

#include <cmath>

/// What goes to a device or a host, or comes from one: silence in place of NaN and infinity.
inline float NumberOrSilence(float sample)
{
    return std::isfinite(sample) ? sample : 0;
}
