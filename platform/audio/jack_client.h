#pragma once

/// For the platform layer only, on the user-interface thread.

#include <jack/jack.h>

#include <functional>
#include <memory>

struct JackClientCloser {
    void operator()(jack_client_t* client) const { jack_client_close(client); }
};

using JackClient = std::unique_ptr<jack_client_t, JackClientCloser>;

/// Null when no server answers.
JackClient OpenJackClient(const char* name);

/// Once the server is gone, the library frees all of its clients behind their owners' backs as soon as anybody opens a
/// new one. So whoever keeps a client keeps one of these, and closes the client when asked.
class JackTenancy {
public:
    explicit JackTenancy(std::function<void()> closeClient);
    ~JackTenancy();
    JackTenancy(const JackTenancy&) = delete;

    bool ServerIsGone() const;

    /// To be called before a library opens a client of its own.
    static void CloseOrphans();

private:
    struct Watch;

    std::shared_ptr<Watch> m_watch;
    std::function<void()> m_closeClient;
    static std::weak_ptr<Watch> s_currentWatch;
};
