#include "platform/threads/ui_thread.h"

#include <QCoreApplication>
#include <QSocketNotifier>
#include <QThread>

#include <sys/eventfd.h>
#include <system_error>
#include <unistd.h>

bool IsUiThread()
{
    return QThread::currentThread() == qApp->thread();
}

void BackgroundListener::Run(std::function<void()> work)
{
    if (s_latest)
        s_latest->OnBackgroundStarts();
    work();
    if (s_latest) // it may be another one, or none
        s_latest->OnBackgroundEnds();
}

static std::atomic<uint32_t> requests = 0;

uint32_t CountUiRequests() noexcept
{
    return requests;
}

void PostToUiThread(std::function<void()> call)
{
    ++requests;
    QMetaObject::invokeMethod(qApp, std::move(call), Qt::QueuedConnection);
}

void RunPendingUiWork()
{
    QCoreApplication::processEvents();
}

struct Doorbell::Wire {
    int event = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    QSocketNotifier notifier{event, QSocketNotifier::Read};

    ~Wire()
    {
        notifier.setEnabled(false);
        close(event);
    }
};

Doorbell::Doorbell(std::function<void()> answer) : m_wire(std::make_unique<Wire>())
{
    if (m_wire->event < 0)
        throw std::system_error(errno, std::generic_category(), "eventfd");
    QObject::connect(&m_wire->notifier, &QSocketNotifier::activated,
                     [event = m_wire->event, answer = std::move(answer)] {
                         eventfd_t rings;
                         if (eventfd_read(event, &rings) == 0)
                             BackgroundListener::Run(answer);
                     });
}

Doorbell::~Doorbell() = default;

void Doorbell::Ring() noexcept
{
    ++requests;
    eventfd_write(m_wire->event, 1);
}
