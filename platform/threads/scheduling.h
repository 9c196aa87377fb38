#pragma once

/// A thread as the kernel knows it.
using ThreadId = int;
ThreadId ThisThread();

/// How urgent the kernel takes a thread to be. All zeros are an ordinary one.
struct Scheduling {
    int policy = 0;
    int priority = 0;

    static Scheduling OfThisThread();
    /// Without the right to it, the thread stays as it is. Threads that it starts are ordinary ones.
    void ApplyTo(ThreadId thread) const;

    bool IsRealTime() const { return priority > 0; }
    bool operator==(const Scheduling&) const = default;
};
