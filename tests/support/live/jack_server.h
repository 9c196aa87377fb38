#pragma once

#include <sys/types.h>

/// A JACK server of the test's own, on the dummy driver. While it lives, every client of this process talks to it.
/// It waits for late clients, so a busy machine makes it slower and loses no sample. Throws when it can't be started.
class JackServer {
public:
    explicit JackServer(int sampleRate = 44'100, int period = 256, int cardPorts = 2);
    ~JackServer();
    JackServer(const JackServer&) = delete;

private:
    void Stop();

    pid_t m_process = 0;
};
