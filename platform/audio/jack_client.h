#pragma once

/// For the platform layer only, on the user-interface thread.

#include <jack/jack.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

struct JackClientCloser {
    void operator()(jack_client_t* client) const { jack_client_close(client); }
};

using JackClient = std::unique_ptr<jack_client_t, JackClientCloser>;

/// A JACK server: one client that stays, hears of the server's end, and knows its ports.
///
/// Once the server has gone, the library frees all of its clients without telling their owners as soon as a new one
/// is opened. So the owner of a client keeps this too, and the next server isn't found until all have let go of this
/// one.
class JackServerLink {
public:
    /// Null when no server answers.
    static std::shared_ptr<JackServerLink> Find();

    explicit JackServerLink(JackClient client);
    JackServerLink(const JackServerLink&) = delete;

    /// Null when the server refuses.
    JackClient OpenClient(const std::string& name) const;
    bool IsGone() const { return m_isGone; }
    /// Whether a sound card has ports, or ports of that side. PipeWire runs without a card, too.
    bool HasCard(unsigned long side = 0) const;
    /// By their full names. One that was made anew since the last call, and so has lost its connections, is left out
    /// once, for its users to notice.
    std::vector<std::string> PortNames(const char* type, unsigned long flags);
    /// Whether a port has gone or was made anew since it was listed.
    bool HasLost(const std::string& port);

private:
    std::atomic<bool> m_isGone = false;
    std::mutex m_lock;
    std::set<std::string> m_listed, m_remade; ///< since they were last listed, as the server's thread tells
    JackClient m_client;
};
