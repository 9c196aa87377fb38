#include "platform/threads/stack.h"

#include <algorithm>
#include <pthread.h>

size_t LargestStack()
{
#ifdef __SANITIZE_THREAD__
    return 2 << 20; // that sanitizer has room for 65,536 frames
#else
    return 16 << 20; // a stack "without limit" would let a loop eat all memory
#endif
}

uintptr_t FindMiddleOfStack()
{
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0)
        return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) - (1 << 20);

    void* bottom = nullptr;
    size_t size = 0;
    pthread_attr_getstack(&attributes, &bottom, &size);
    pthread_attr_destroy(&attributes);
    return reinterpret_cast<uintptr_t>(bottom) + size - std::min(size, LargestStack()) / 2;
}
