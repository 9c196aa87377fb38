#pragma once

#include "asm/units/var.h"
#include "platform/memory/low_memory.h"

#include <array>
#include <atomic>

/// A value that running code loads from its address, the same in all four lanes. Setting it needs no lock: a sample
/// may see some lanes changed before others, but never half a number.
template <class T>
class ValueCell {
public:
    void Set(T value)
    {
        for (std::atomic<T>& lane : *m_lanes)
            lane.store(value, std::memory_order_relaxed);
    }

    /// The statements that bring it into xmm0.
    std::string LoadText() const { return "mov eax," + std::to_string(AddressOf(m_lanes)) + "; movaps xmm0,[eax];"; }

private:
    Low<std::array<std::atomic<T>, kLaneCount>> m_lanes;
};
