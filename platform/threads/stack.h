#pragma once

#include <cstddef>
#include <cstdint>

/// A larger one counts as only so large.
size_t LargestStack();

/// The address at which half of the calling thread's stack is used.
uintptr_t FindMiddleOfStack();

/// The same, found once. A fiber puts its own here for its turn.
inline uintptr_t& MiddleOfStack()
{
    static thread_local uintptr_t middle = 0;
    if (middle == 0) [[unlikely]]
        middle = FindMiddleOfStack();
    return middle;
}

/// Schematics may contain loops, so whatever follows their links asks this first.
/// With a margin, it answers so many bytes earlier.
inline bool StackIsHalfUsed(uintptr_t margin = 0)
{
    return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < MiddleOfStack() + margin;
}
