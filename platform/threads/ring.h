#pragma once

#include <array>
#include <atomic>
#include <bit>
#include <cstdint>

/// Carries values from one thread to one other, also in another process. Neither waits or allocates.
template <class T, uint32_t capacity>
class Ring {
    static_assert(std::has_single_bit(capacity), "so that the positions may run on and wrap");

public:
    /// False, and the value is lost, when there is no room for it.
    bool Push(const T& value)
    {
        const uint32_t end = m_end.load(std::memory_order_relaxed);
        if (end - m_begin.load(std::memory_order_acquire) >= capacity)
            return false;
        m_values[end % capacity] = value;
        m_end.store(end + 1, std::memory_order_release);
        return true;
    }

    /// Hands out those that are there now, a ringful at most. Each counts as taken only once its call has returned.
    template <class Call>
    void Drain(Call call)
    {
        for (uint32_t left = capacity; left > 0 && !IsEmpty(); --left) {
            uint32_t begin = m_begin.load(std::memory_order_relaxed);
            call(T(m_values[begin % capacity]));
            m_begin.compare_exchange_strong(begin, begin + 1); // unless the call has come back here and gone further
        }
    }

    bool IsEmpty() const { return m_begin.load(std::memory_order_acquire) == m_end.load(std::memory_order_acquire); }

private:
    std::array<T, capacity> m_values;
    std::atomic<uint32_t> m_begin = 0, m_end = 0;
};
