#pragma once

#include "platform/threads/timer.h"
#include "platform/threads/ui_thread.h"

#include <atomic>
#include <optional>

/// What timers go by while a host bounces, which is faster than life: the frames that have been played.
class BounceClock {
public:
    // On the user-interface thread

    /// All timers start anew with it.
    void Start();
    void Stop();
    bool IsRunning() const { return m_time.has_value(); }
    /// Makes the ticks that have fallen due.
    void CatchUp(int sampleRate) { m_time->AdvanceTo(m_frames, sampleRate); }
    /// Does what the sound and the ticks have set off.
    void RunPendingWork(int sampleRate);

    // On the audio thread

    void Count(int frames) noexcept { m_frames += frames; }
    /// Whether there is something to do on the other thread.
    bool IsDue() const noexcept { return m_frames >= m_nextTick || m_requestsSeen != CountUiRequests(); }

private:
    std::optional<SimulatedTime> m_time;
    std::atomic<int64_t> m_frames = 0, m_nextTick = 0;
    std::atomic<uint32_t> m_requestsSeen = 0;
};
