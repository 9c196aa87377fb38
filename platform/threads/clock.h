#pragma once

#include <chrono>

/// For spans of time. It never jumps, and the audio thread may read it.
using Clock = std::chrono::steady_clock;

inline double SecondsSince(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}
