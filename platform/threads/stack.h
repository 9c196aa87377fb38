#pragma once

#include <cstdint>

/// The address at which half of the calling thread's stack is used.
uintptr_t FindMiddleOfStack();

/// Schematics may contain loops, so whatever follows their links asks this first.
/// With a margin, it answers so many bytes earlier.
inline bool StackIsHalfUsed(uintptr_t margin = 0)
{
    static thread_local uintptr_t middle = 0;
    if (middle == 0) [[unlikely]]
        middle = FindMiddleOfStack();
    return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < middle + margin;
}
