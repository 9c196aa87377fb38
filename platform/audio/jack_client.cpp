#include "platform/audio/jack_client.h"

#include <atomic>
#include <set>

JackClient OpenJackClient(const char* name)
{
    // Left alone, the library prints five lines about a server that isn't there.
    jack_set_error_function([](const char*) {});
    jack_set_info_function([](const char*) {});
    JackTenancy::CloseOrphans();
    return JackClient(jack_client_open(name, JackNoStartServer, nullptr));
}

/// A client that does nothing but hear of the server's end, shared by all tenants of that server.
struct JackTenancy::Watch {
    Watch()
    {
        if (client)
            jack_on_shutdown(client.get(), OnShutdown, this);
    }

    static void OnShutdown(void* self) { static_cast<Watch*>(self)->serverIsGone = true; }

    std::set<JackTenancy*> tenants;
    std::atomic<bool> serverIsGone = false;
    JackClient client = OpenJackClient("Velomander watch");
};

std::weak_ptr<JackTenancy::Watch> JackTenancy::s_currentWatch;

JackTenancy::JackTenancy(std::function<void()> closeClient) : m_closeClient(std::move(closeClient))
{
    CloseOrphans();
    m_watch = s_currentWatch.lock();
    if (!m_watch)
        s_currentWatch = m_watch = std::make_shared<Watch>();
    m_watch->tenants.insert(this);
}

JackTenancy::~JackTenancy()
{
    m_watch->tenants.erase(this);
}

bool JackTenancy::ServerIsGone() const
{
    return m_watch->serverIsGone;
}

void JackTenancy::CloseOrphans()
{
    const std::shared_ptr<Watch> watch = s_currentWatch.lock();
    if (!watch || !watch->serverIsGone)
        return;
    for (JackTenancy* tenant : watch->tenants)
        tenant->m_closeClient();
    watch->client.reset();
    s_currentWatch.reset();
}
