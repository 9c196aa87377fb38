#pragma once

#include "descriptor.h"
#include "platform/threads/lock.h"
#include "plugin/channel.h"

#include <memory>

/// The process that plays one instance, as the stub sees it. It may die or hang at any time: no wait is without a
/// bound.
class Child {
public:
    /// Starts the program that is appended to this library, and waits until it has loaded its module. Null if it fails.
    static std::unique_ptr<Child> Start();
    ~Child();

    channel::Shared& Shared() const { return *m_shared; }

    /// From any thread. Nothing when the answer doesn't come in time, which on a real-time thread is very soon. After
    /// one that came too late, later calls don't wait until the old answers have come.
    std::optional<channel::Message> Ask(const channel::Message& request);
    bool IsDead() const { return channel::IsClosed(m_socket.Get()); }
    /// Dead, or not answering.
    bool HasGone() const { return m_isSilent || IsDead(); }
    /// From any thread, without waiting for it to be done. A parameter shows the new value at once.
    void Post(channel::Change change);
    /// Waits for what was posted, unless the thread has no time for that.
    void CatchUp();

    /// Hands the block over, and answers whether it came back in time.
    bool Play(std::chrono::nanoseconds patience);
    /// Whether the block is the stub's to fill, or becomes so within this time after it was handed over. It may never.
    bool IsIdle(std::chrono::nanoseconds patience);

private:
    Child() = default;
    std::optional<channel::Message> AwaitAnswer(Clock::time_point deadline);

    std::shared_ptr<const Descriptor> m_program;
    Descriptor m_socket, m_bell;
    std::unique_ptr<channel::Shared, decltype(&channel::Unmap)> m_shared{nullptr, channel::Unmap};
    pid_t m_process = 0;

    RecursiveLock m_asking, m_posting;
    int m_answersOwed = 1; ///< at first, that of the start
    Clock::time_point m_handedOver;
    std::atomic<bool> m_isSilent = false;
};
