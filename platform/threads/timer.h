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

/// While one lives, timers follow it instead of the clock: a render to a file then sounds the same on every run,
/// however fast the machine is.
class SimulatedTime {
public:
    SimulatedTime();
    ~SimulatedTime();
    SimulatedTime(const SimulatedTime&) = delete;

    /// Lets time pass; the ticks that fall due come in their order.
    void Advance(std::chrono::nanoseconds span);
};
