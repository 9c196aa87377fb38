#include "platform/threads/scheduling.h"

#include <cstring>
#include <ctime>
#include <sched.h>
#include <unistd.h>

ThreadId ThisThread()
{
    return gettid();
}

std::chrono::nanoseconds TimeOfThisThread()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

Scheduling Scheduling::OfThisThread()
{
    sched_param parameters{};
    sched_getparam(0, &parameters);
    if (parameters.sched_priority == 0)
        return {};
    return {sched_getscheduler(0) & ~SCHED_RESET_ON_FORK, parameters.sched_priority};
}

void Scheduling::ApplyTo(ThreadId thread) const
{
    const sched_param parameters{priority};
    sched_setscheduler(thread, policy | SCHED_RESET_ON_FORK, &parameters);
}

void LendThisProcessor(ThreadId borrower)
{
    cpu_set_t processors{};
    CPU_SET(sched_getcpu(), &processors);
    sched_setaffinity(borrower, sizeof processors, &processors);
}

void UseAnyProcessor(ThreadId thread)
{
    cpu_set_t processors;
    std::memset(&processors, 0xFF, sizeof processors);
    sched_setaffinity(thread, sizeof processors, &processors);
}

PriorityLoan::PriorityLoan(ThreadId borrower) : m_borrower(borrower)
{
    const Scheduling own = Scheduling::OfThisThread();
    m_isMade = own.JustBelow() != own;
    if (!m_isMade)
        return;
    LendThisProcessor(m_borrower);
    own.JustBelow().ApplyTo(m_borrower);
}

PriorityLoan::~PriorityLoan()
{
    if (!m_isMade)
        return;
    Scheduling{}.ApplyTo(m_borrower);
    UseAnyProcessor(m_borrower);
}
