#pragma once

#include <stdexcept>

namespace backend {

/// Code that can't be shown to keep its meaning isn't translated, and runs as it is. The reason is for tests.
struct Refusal : std::runtime_error {
    using std::runtime_error::runtime_error;
};

inline void RefuseIf(bool condition, const char* reason)
{
    if (condition)
        throw Refusal(reason);
}

} // namespace backend
