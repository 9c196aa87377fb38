#pragma once

#include "platform/threads/clock.h"

#include <atomic>

/// A number that another thread can wait for, also one of another process, where it lies in memory that both share.
class Counter {
public:
    uint32_t Get() const { return m_value.load(std::memory_order_acquire); }
    /// Wakes the threads that wait.
    void Set(uint32_t value) noexcept;

    /// Answers whether it had that value by the deadline.
    bool WaitFor(uint32_t value, Clock::time_point deadline) const noexcept;

private:
    std::atomic<uint32_t> m_value = 0;
};
