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
    /// A call that comes back here goes on with the next.
    template <class Call>
    void Drain(Call call)
    {
        for (uint32_t left = capacity; left > 0 && m_next != m_end.load(std::memory_order_acquire); --left) {
            call(T(m_values[m_next++ % capacity]));
            m_begin.store(m_next, std::memory_order_release);
        }
    }

    bool IsEmpty() const { return m_begin.load(std::memory_order_acquire) == m_end.load(std::memory_order_acquire); }

private:
    std::array<T, capacity> m_values;
    std::atomic<uint32_t> m_begin = 0, m_end = 0;
    uint32_t m_next = 0; ///< to be handed out; the receiver's own
};
