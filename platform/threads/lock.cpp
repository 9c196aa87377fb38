#include "platform/threads/lock.h"

using namespace std::chrono;

RecursiveLock::RecursiveLock()
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    if (pthread_mutex_init(&m_mutex, &attributes) != 0) {
        // A kernel without priority inheritance still gets a lock.
        pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_NONE);
        pthread_mutex_init(&m_mutex, &attributes);
    }
    pthread_mutexattr_destroy(&attributes);
}

RecursiveLock::~RecursiveLock()
{
    pthread_mutex_destroy(&m_mutex);
}

bool RecursiveLock::try_lock_for(nanoseconds patience)
{
    if (try_lock())
        return true;
    // Older kernels time a priority-inheriting wait by the wall clock only.
    const nanoseconds end = system_clock::now().time_since_epoch() + patience;
    const timespec deadline{static_cast<time_t>(end / 1s), static_cast<long>((end % 1s).count())};
    return pthread_mutex_timedlock(&m_mutex, &deadline) == 0;
}
