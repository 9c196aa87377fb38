#pragma once

#include <cmath>

/// What goes to a device or a host, or comes from one: silence in place of what is no number.
inline float NumberOrSilence(float sample)
{
    return std::isfinite(sample) ? sample : 0;
}
