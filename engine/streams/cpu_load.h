#pragma once

#include <atomic>

/// How much of each buffer's time went into computing it, in percent, averaged over half a second of sound.
class CpuLoad {
public:
    static constexpr float kUnknown = -1;

    /// Any thread may ask.
    float Percent() const { return m_lastAverage.load(std::memory_order_relaxed); }

    // With the engine lock held.
    void CountBuffer(float percent, float bufferSeconds) noexcept
    {
        m_window.sum += percent;
        m_window.seconds += bufferSeconds;
        ++m_window.buffers;
        if (m_window.seconds >= kWindowSeconds)
            Publish(m_window.sum / m_window.buffers);
    }
    void Reset() { Publish(kUnknown); }

private:
    static constexpr float kWindowSeconds = 0.5f;

    struct Window {
        float sum = 0;
        float seconds = 0;
        int buffers = 0;
    };

    void Publish(float average) noexcept
    {
        m_lastAverage.store(average, std::memory_order_relaxed);
        m_window = {};
    }

    Window m_window;
    std::atomic<float> m_lastAverage = kUnknown;
};
