#include "platform/threads/scheduling.h"

#include <sched.h>
#include <unistd.h>

ThreadId ThisThread()
{
    return gettid();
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
