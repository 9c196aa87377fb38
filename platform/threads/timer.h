#pragma once

#include <chrono>
#include <functional>
#include <memory>

/// Ticks on the user-interface thread. Late ticks count as one. A tick may stop, restart or destroy its own timer.
class Timer {
public:
    explicit Timer(std::function<void()> tick);
    ~Timer();

    void Start(std::chrono::milliseconds period);
    void StartOnce(std::chrono::milliseconds delay);
    void Stop();
    bool IsRunning() const;

private:
    friend class SimulatedTime;
    struct State;
    std::unique_ptr<State> m_state;
};

/// While one lives, timers follow it instead of the clock, and start anew: a render to a file then sounds the same on
/// every run, however fast the machine is.
class SimulatedTime {
public:
    SimulatedTime();
    ~SimulatedTime();
    SimulatedTime(const SimulatedTime&) = delete;
    /// Whether one lives. From any thread.
    static bool Rules();

    /// Lets time pass; the ticks that fall due come in their order.
    void Advance(std::chrono::nanoseconds span);
    /// The same, up to the time since the beginning that so many frames take.
    void AdvanceTo(int64_t frames, int sampleRate);
    /// The first frame at which a tick will be due.
    int64_t NextTick(int sampleRate) const;
};
