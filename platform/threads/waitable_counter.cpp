#include "platform/threads/waitable_counter.h"

#include <climits>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace std::chrono;

void Counter::Set(uint32_t value) noexcept
{
    m_value.store(value, std::memory_order_release);
    syscall(SYS_futex, &m_value, FUTEX_WAKE, INT_MAX);
}

bool Counter::WaitFor(uint32_t value, Clock::time_point deadline) const noexcept
{
    for (uint32_t seen; (seen = Get()) != value;) {
        const nanoseconds left = deadline - Clock::now();
        if (left <= 0ns)
            return false;
        const timespec patience{left / 1s, (left % 1s).count()};
        syscall(SYS_futex, &m_value, FUTEX_WAIT, seen, &patience);
    }
    return true;
}
