#include "platform/threads/quit_signals.h"

#include "platform/application.h"

#include <atomic>
#include <csignal>

namespace {

std::atomic<Doorbell*> doorbell;

void HandleWith(void (*handler)(int))
{
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART | SA_RESETHAND;
    for (const int signal : {SIGINT, SIGTERM})
        sigaction(signal, &action, nullptr);
}

} // namespace

QuitOnSignals::QuitOnSignals() : m_doorbell([] { Application::Quit(); })
{
    doorbell = &m_doorbell;
    HandleWith([](int) { doorbell.load()->Ring(); });
}

QuitOnSignals::~QuitOnSignals()
{
    HandleWith(SIG_DFL);
}
