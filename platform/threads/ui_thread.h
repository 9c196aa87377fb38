#pragma once

#include <functional>
#include <memory>

/// How other threads reach the user-interface thread, where all components live.

bool IsUiThread();

/// Has the call made when the event loop next turns, in the order of posting. Allocates: not for the audio thread.
void PostToUiThread(std::function<void()> call);

/// One turn of the event loop, without waiting: posted calls, doorbells, due timers, painting.
void RunPendingUiWork();

/// Grows with each posted call and each ring, and so tells that there is work for a turn. From any thread.
uint32_t CountUiRequests() noexcept;

/// Wakes the user-interface thread from a thread that must neither allocate nor wait.
/// It is made and destroyed on the user-interface thread; once it is gone, no answer comes.
class Doorbell {
public:
    explicit Doorbell(std::function<void()> answer);
    ~Doorbell();

    /// Rings that come before the answer count as one.
    void Ring() noexcept;

private:
    struct Wire;
    std::unique_ptr<Wire> m_wire;
};
