#pragma once

#include "platform/threads/ui_thread.h"

/// While it lives, whatever wants the program to end asks the windows, as the user does by their buttons: Ctrl+C in the
/// terminal, SIGTERM, SIGHUP, and the end of the desktop's session, which waits for the answer. A second signal of the
/// same sort ends the program before there is one.
class QuitRequests {
public:
    QuitRequests();
    ~QuitRequests();

private:
    class Session;

    Doorbell m_doorbell;
    std::unique_ptr<Session> m_session;
};
