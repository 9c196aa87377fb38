#include "platform/threads/stack.h"

#include <algorithm>
#include <pthread.h>

uintptr_t FindMiddleOfStack()
{
    // A stack "without limit" would let a loop eat the address space.
    constexpr size_t kLargestStack = 16 << 20;

    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0)
        return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) - (1 << 20);

    void* bottom = nullptr;
    size_t size = 0;
    pthread_attr_getstack(&attributes, &bottom, &size);
    pthread_attr_destroy(&attributes);
    return reinterpret_cast<uintptr_t>(bottom) + size - std::min(size, kLargestStack) / 2;
}
