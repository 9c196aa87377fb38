#pragma once

#include <functional>
#include <memory>

/// How other threads reach the user-interface thread, where all components live.

bool IsUiThread();

/// Has the call made when the event loop next turns, in the order of posting. Allocates: not for the audio thread.
void PostToUiThread(std::function<void()> call);

/// One turn of the event loop, without waiting: posted calls, doorbells, due timers, painting.
void RunPendingUiWork();

/// Told when the user-interface thread starts and ends what is no edit by the user: the tick of a timer, a call for
/// another thread, painting, a key that plays a note. Only the latest listener is.
class BackgroundListener {
public:
    static void Run(std::function<void()> work); // a copy, since it may destroy its owner

protected:
    BackgroundListener() { s_latest = this; }
    ~BackgroundListener()
    {
        if (s_latest == this)
            s_latest = nullptr;
    }

private:
    virtual void OnBackgroundStarts() = 0;
    virtual void OnBackgroundEnds() = 0;

    static inline BackgroundListener* s_latest = nullptr;
};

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
