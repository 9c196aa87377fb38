#pragma once

#include "platform/threads/ui_thread.h"

/// While it lives, Ctrl+C and SIGTERM end the event loop, so that all is shut down in order. A second signal of the
/// same sort ends a program that doesn't get there.
class QuitOnSignals {
public:
    QuitOnSignals();
    ~QuitOnSignals();

private:
    Doorbell m_doorbell;
};
