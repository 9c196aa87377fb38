#include "platform/window/guest_window.h"

#include "platform/text/qt_text.h"

#include <QEvent>
#include <QGuiApplication>
#include <QScreen>
#include <QWidget>
#include <QWindow>

#include <cmath>

#include <X11/Xutil.h> // last, for its many macros

namespace {

/// Closed by the user, the toolkit's window would destroy its native one, and with that what the guest has put there.
class HidingWidget : public QWidget {
public:
    HidingWidget()
    {
        winId();
        windowHandle()->installEventFilter(this);
    }

private:
    bool eventFilter(QObject*, QEvent* event) override
    {
        const bool isClose = event->type() == QEvent::Close;
        if (isClose)
            hide();
        return isClose;
    }
};

} // namespace

GuestWindow::GuestWindow(const std::string& title) : m_widget(std::make_unique<HidingWidget>())
{
    // By default the guest's least mistake would end the program.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });

    m_widget->setWindowTitle(ToQString(title));
    m_widget->setAttribute(Qt::WA_ShowWithoutActivating);
    m_widget->setAttribute(Qt::WA_QuitOnClose, false);
    SetSize({320, 192});
}

GuestWindow::~GuestWindow() = default;

uintptr_t GuestWindow::GetId() const
{
    const uintptr_t id = m_widget->winId();
    QGuiApplication::sync(); // the guest has a connection of its own, and must find the window there
    return id;
}

void GuestWindow::SetSize(Size size)
{
    const qreal density = m_widget->devicePixelRatioF();
    m_widget->setFixedSize(std::ceil(size.width / density), std::ceil(size.height / density));
    const QRect desktop = m_widget->screen()->availableGeometry();
    m_widget->move(desktop.x() + std::max(desktop.width() / 2 - m_widget->width() / 2, 0),
                   desktop.y() + std::max(desktop.height() / 2 - m_widget->height() / 2, 0));
}

void GuestWindow::Show()
{
    m_widget->showNormal(); // it may be minimised
    m_widget->raise();
}

void GuestWindow::Hide()
{
    m_widget->hide();
}

bool GuestWindow::IsShown() const
{
    return m_widget->isVisible();
}

Image GuestWindow::Grab() const
{
    const WId id = m_widget->winId();
    Display* const display = qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->display();
    XWindowAttributes window;
    // From the window itself: the toolkit copies from the screen, and under Wayland that is black. But X11 gives
    // nothing of a window that lies partly beside the screen.
    XImage* const own = XGetWindowAttributes(display, id, &window) && window.depth == 24
                            ? XGetImage(display, id, 0, 0, window.width, window.height, AllPlanes, ZPixmap)
                            : nullptr;
    const auto destroy = [](void* image) { XDestroyImage(static_cast<XImage*>(image)); };
    const QImage pixels = own ? QImage(reinterpret_cast<uchar*>(own->data), own->width, own->height,
                                       own->bytes_per_line, QImage::Format_RGB32, destroy, own)
                              : m_widget->screen()->grabWindow(id).toImage();
    Image picture;
    picture.Native() = pixels.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    return picture;
}
