#pragma once

#include <csignal>
#include <sys/resource.h>

/// While one lives, no file can grow beyond this many bytes.
class FullDisk {
public:
    explicit FullDisk(rlim_t room)
    {
        getrlimit(RLIMIT_FSIZE, &m_usual);
        const rlimit full{room, m_usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_usual);
        std::signal(SIGXFSZ, m_usualSignal);
    }
    FullDisk(const FullDisk&) = delete;

private:
    rlimit m_usual;
    void (*m_usualSignal)(int) = std::signal(SIGXFSZ, SIG_IGN); // or the first write too many would end the program
};
