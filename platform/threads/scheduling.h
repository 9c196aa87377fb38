#pragma once

#include <chrono>

/// A thread as the kernel knows it.
using ThreadId = int;
ThreadId ThisThread();

/// What the processors have spent on the calling thread.
std::chrono::nanoseconds TimeOfThisThread();

/// How urgent the kernel takes a thread to be. All zeros are an ordinary one.
struct Scheduling {
    int policy = 0;
    int priority = 0;

    static Scheduling OfThisThread();
    /// Without the right to it, the thread stays as it is. Threads that it starts are ordinary ones.
    void ApplyTo(ThreadId thread) const;

    /// For a thread that works while this one waits for it, and must give way as soon as it has done.
    Scheduling JustBelow() const { return {policy, priority > 1 ? priority - 1 : priority}; }

    bool IsRealTime() const { return priority > 0; }
    bool operator==(const Scheduling&) const = default;
};

/// A thread that is woken goes to a processor that sleeps, which can take milliseconds to wake up. So one that is about
/// to wait for another lends it its own; and that one lets go of it before it answers, or the first would be moved.
void LendThisProcessor(ThreadId borrower);
void UseAnyProcessor(ThreadId thread);

/// While a real-time thread waits for an ordinary one, it lends that its processor and nearly its priority. On a busy
/// machine other programs would go first.
class PriorityLoan {
public:
    explicit PriorityLoan(ThreadId borrower);
    ~PriorityLoan();
    PriorityLoan(const PriorityLoan&) = delete;

private:
    ThreadId m_borrower;
    bool m_isMade; ///< false where no priority is below the lender's, which must be able to interrupt the borrower
};
