#include "platform/quit_requests.h"

#include "platform/application.h"

#include <QApplication>
#include <QCloseEvent>
#include <QSessionManager>
#include <QWidget>

#include <atomic>
#include <csignal>

namespace {

std::atomic<Doorbell*> doorbell;

void HandleWith(void (*handler)(int))
{
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART | SA_RESETHAND;
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) {
        struct sigaction before {};
        sigaction(signal, nullptr, &before);
        if (before.sa_handler != SIG_IGN) // as nohup has it
            sigaction(signal, &action, nullptr);
    }
}

void RingOnSignals()
{
    HandleWith([](int) { doorbell.load()->Ring(); });
}

void AskWindowsToClose()
{
    QApplication::closeAllWindows();
    if (std::ranges::any_of(QApplication::topLevelWidgets(), [](QWidget* window) { return window->isVisible(); }))
        RingOnSignals(); // the user wants to go on
    else
        Application::Quit(); // there may have been none
}

} // namespace

/// What the desktop's session manager says: first that it wants to end, and when all programs agree, that it does.
class QuitRequests::Session : public QObject {
public:
    Session()
    {
        connect(qApp, &QGuiApplication::commitDataRequest, this, &Session::Commit);
        qApp->installEventFilter(this);
    }

private:
    /// The windows stay open, for another program may refuse.
    static void Commit(QSessionManager& manager)
    {
        if (!manager.allowsInteraction())
            return;
        for (QWidget* window : QApplication::topLevelWidgets()) {
            QCloseEvent question;
            if (window->isVisible() && (QApplication::sendEvent(window, &question), !question.isAccepted()))
                return manager.cancel();
        }
        manager.release();
    }

    bool eventFilter(QObject*, QEvent* event) override
    {
        const bool isEnd = event->type() == QEvent::Quit;
        if (isEnd) // the toolkit would ask the windows once more
            Application::Quit();
        return isEnd;
    }
};

QuitRequests::QuitRequests() : m_doorbell(AskWindowsToClose), m_session(std::make_unique<Session>())
{
    doorbell = &m_doorbell;
    RingOnSignals();
}

QuitRequests::~QuitRequests()
{
    HandleWith(SIG_DFL);
}
