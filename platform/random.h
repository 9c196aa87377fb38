#pragma once

#include <cstdint>

/// The 15-bit generator that schematics know: the same seed gives the same numbers on every machine.
class Random {
public:
    static constexpr int kLargest = 0x7FFF;

    explicit Random(uint32_t seed = 1) : m_state(seed) {}

    /// From 0 to kLargest.
    int Next()
    {
        m_state = m_state * 214013 + 2531011;
        return (m_state >> 16) & kLargest;
    }

private:
    uint32_t m_state;
};
