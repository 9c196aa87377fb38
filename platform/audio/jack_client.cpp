#include "platform/audio/jack_client.h"

#include "platform/text/text.h"
#include "platform/threads/clock.h"

#include <cstdlib>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;

JackClient Open(const std::string& name)
{
    // Left alone, the library prints five lines about a server that isn't there.
    jack_set_error_function([](const char*) {});
    jack_set_info_function([](const char*) {});
    return JackClient(jack_client_open(name.c_str(), JackNoStartServer, nullptr));
}

/// It comes into being when the server is ready for clients.
bool HasServerSocket()
{
    const char* server = std::getenv("JACK_DEFAULT_SERVER");
    return access(Format("/dev/shm/jack_%s_%d_0", server ? server : "default", getuid()).c_str(), F_OK) == 0;
}

/// Where no server answers, asking takes ten milliseconds, and a server that is just starting may not survive it. So
/// after the first time it is done where there is a socket, or where another kind of server has answered without.
JackClient Ask()
{
    static bool hasAsked = false, answersWithoutSocket = false;
    static Clock::time_point nextTry;
    const bool hasSocket = HasServerSocket();
    if ((hasAsked && !hasSocket && !answersWithoutSocket) || Clock::now() < nextTry)
        return nullptr;
    JackClient client = Open("Velomander lists");
    hasAsked = true;
    answersWithoutSocket |= client && !hasSocket;
    nextTry = Clock::now() + 250ms;
    return client;
}

} // namespace

std::shared_ptr<JackServerLink> JackServerLink::Find()
{
    static std::shared_ptr<JackServerLink> found;
    if (found && found->IsGone() && found.use_count() == 1)
        found.reset();
    if (found)
        return found->IsGone() ? nullptr : found;
    if (JackClient client = Ask())
        found = std::make_shared<JackServerLink>(std::move(client));
    return found;
}

JackServerLink::JackServerLink(JackClient client) : m_client(std::move(client))
{
    const auto onShutdown = [](void* self) { static_cast<JackServerLink*>(self)->m_isGone = true; };
    const auto onPort = [](jack_port_id_t port, int isNew, void* self) {
        auto& link = *static_cast<JackServerLink*>(self);
        const char* name = isNew ? jack_port_name(jack_port_by_id(link.m_client.get(), port)) : nullptr;
        const std::scoped_lock lock(link.m_lock);
        if (name && link.m_listed.contains(name))
            link.m_remade.insert(name);
    };
    jack_on_shutdown(m_client.get(), onShutdown, this);
    jack_set_port_registration_callback(m_client.get(), onPort, this);
    jack_activate(m_client.get()); // or it would hear of no ports
}

JackClient JackServerLink::OpenClient(const std::string& name) const
{
    return IsGone() ? nullptr : Open(name);
}

bool JackServerLink::HasCard(unsigned long side) const
{
    const char** ports = jack_get_ports(m_client.get(), nullptr, JACK_DEFAULT_AUDIO_TYPE, JackPortIsPhysical | side);
    const bool hasCard = ports;
    jack_free(ports);
    return hasCard;
}

bool JackServerLink::HasLost(const std::string& port)
{
    const bool isThere = jack_port_by_name(m_client.get(), port.c_str());
    const std::scoped_lock lock(m_lock);
    return !isThere || m_remade.contains(port);
}

std::vector<std::string> JackServerLink::PortNames(const char* type, unsigned long flags)
{
    std::vector<std::string> names;
    const char** ports = IsGone() ? nullptr : jack_get_ports(m_client.get(), nullptr, type, flags);
    const std::scoped_lock lock(m_lock);
    for (const char** port = ports; port && *port; ++port) {
        if (m_remade.erase(*port) == 0)
            names.emplace_back(*port);
    }
    m_listed.insert(names.begin(), names.end());
    jack_free(ports);
    return names;
}
