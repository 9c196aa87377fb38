#pragma once

#include <ctime>

/// A second of the processor's time, as std::clock counts it; ten under a sanitizer, where all is that much slower.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
inline constexpr std::clock_t kASecondOfWork = 10 * CLOCKS_PER_SEC;
#else
inline constexpr std::clock_t kASecondOfWork = CLOCKS_PER_SEC;
#endif
