#pragma once

#include "platform/bytes.h"

#include <atomic>

/// Carries whole messages from one thread to one other. The sender neither waits nor allocates.
class MessageQueue {
public:
    /// False, and the message is lost, when there is no room for it.
    bool Push(ByteSpan message)
    {
        const uint32_t length = message.size();
        uint32_t end = m_end.load(std::memory_order_relaxed);
        if (sizeof length + length > kCapacity - (end - m_begin.load(std::memory_order_acquire)))
            return false;
        Write(end, {reinterpret_cast<const uint8_t*>(&length), sizeof length});
        Write(end, message);
        m_end.store(end, std::memory_order_release);
        return true;
    }

    /// False when there is none.
    bool Pop(Bytes& message)
    {
        uint32_t begin = m_begin.load(std::memory_order_relaxed);
        if (begin == m_end.load(std::memory_order_acquire))
            return false;
        uint32_t length = 0;
        Read(begin, {reinterpret_cast<uint8_t*>(&length), sizeof length});
        message.resize(length);
        Read(begin, message);
        m_begin.store(begin, std::memory_order_release);
        return true;
    }

private:
    // A power of two, so that the positions may run on and wrap.
    static constexpr uint32_t kCapacity = 1 << 20;

    void Write(uint32_t& position, ByteSpan bytes)
    {
        for (const uint8_t byte : bytes)
            m_ring[position++ % kCapacity] = byte;
    }

    void Read(uint32_t& position, std::span<uint8_t> bytes) const
    {
        for (uint8_t& byte : bytes)
            byte = m_ring[position++ % kCapacity];
    }

    Bytes m_ring = Bytes(kCapacity);
    std::atomic<uint32_t> m_begin = 0;
    std::atomic<uint32_t> m_end = 0;
};
