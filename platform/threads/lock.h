#pragma once

#include <chrono>
#include <mutex>
#include <pthread.h>

/// A recursive mutex that is fit for the audio thread: the thread that holds it runs at the priority of the thread that
/// waits for it. Its operations have the standard names, for std::scoped_lock and std::unique_lock.
class RecursiveLock {
public:
    RecursiveLock();
    ~RecursiveLock();
    RecursiveLock(const RecursiveLock&) = delete;

    void lock() { pthread_mutex_lock(&m_mutex); }
    void unlock() { pthread_mutex_unlock(&m_mutex); }
    bool try_lock() { return pthread_mutex_trylock(&m_mutex) == 0; }
    bool try_lock_for(std::chrono::nanoseconds patience);

private:
    pthread_mutex_t m_mutex;
};
