#include "platform/window/window.h"

#include "platform/application.h"
#include "platform/drawing/qt/conversions.h"
#include "platform/scope.h"
#include "platform/text/qt_text.h"
#include "platform/window/qt/menu_bar.h"
#include "platform/window/qt/surface.h"

#include <QCloseEvent>
#include <QScreen>
#include <QWindow>

namespace {

Qt::CursorShape ToQt(Cursor cursor)
{
    switch (cursor) {
    case Cursor::Hand: return Qt::PointingHandCursor;
    case Cursor::Text: return Qt::IBeamCursor;
    case Cursor::Cross: return Qt::CrossCursor;
    case Cursor::Resize: return Qt::SizeFDiagCursor;
    case Cursor::Grab: return Qt::SizeAllCursor;
    case Cursor::Arrow: break;
    }
    return Qt::ArrowCursor;
}

} // namespace

/// The menu bar above the surface. Its size is the program's to choose, unless the user has been let.
class Window::Frame : public QWidget {
public:
    Frame(WindowContent& content, Size size)
        : content(content), menuBar(this), surface(content, size, this), askedSize(size)
    {
        surface.setFocus();
    }

    int MenuHeight() const { return menuBar.actions().isEmpty() ? 0 : menuBar.sizeHint().height(); }

    void Arrange()
    {
        const int menuHeight = isFullScreen() ? 0 : MenuHeight();
        const int menuWidth = menuHeight > 0 ? menuBar.sizeHint().width() : 0;
        if (!isResizable && !isFullScreen())
            setFixedSize(std::max(askedSize.width, menuWidth), askedSize.height + menuHeight);
        else if (isResizable && !isVisible())
            resize(askedSize.width, askedSize.height + menuHeight);
        menuBar.setVisible(menuHeight > 0);
        menuBar.setGeometry(0, 0, width(), menuHeight);
        surface.Place({0, menuHeight, width(), height() - menuHeight});
        if (isResizable)
            content.OnResize();
    }

    /// A window that has grown moves left and up as far as it must, and can, to stay in sight.
    void KeepOnScreen()
    {
        const QRect room = screen()->availableGeometry();
        const QRect frame = frameGeometry();
        const QPoint overhang = frame.bottomRight() - room.bottomRight();
        if (overhang.x() > 0 || overhang.y() > 0)
            move(std::max(frame.x() - std::max(overhang.x(), 0), room.x()),
                 std::max(frame.y() - std::max(overhang.y(), 0), room.y()));
    }

    WindowContent& content;
    MenuBar menuBar;
    Surface surface;
    Size askedSize;
    bool isResizable = false;
    bool mustClose = false;
    bool isGuest = false;
    QRect placeOnDesktop; ///< To go back to after full screen.

private:
    void resizeEvent(QResizeEvent*) override
    {
        if (isFullScreen() || (isResizable && isVisible()))
            Arrange();
    }

    void closeEvent(QCloseEvent* event) override
    {
        surface.LetGo();
        event->setAccepted(mustClose || content.CanClose());
    }
};

Window::Window(WindowContent& content, Size size) : m_frame(std::make_unique<Frame>(content, size))
{
    m_frame->Arrange();
}

Window::~Window() = default;

void Window::Show()
{
    m_frame->show();
    m_frame->activateWindow();
}

void Window::ShowInside(uintptr_t parent)
{
    QWindow* host = Application::HasDisplay() ? QWindow::fromWinId(parent) : nullptr;
    if (!host)
        return;
    QObject::connect(m_frame.get(), &QObject::destroyed, host, &QObject::deleteLater);
    m_frame->isGuest = true;
    m_frame->winId();
    m_frame->windowHandle()->setParent(host);
    m_frame->move(0, 0);
    m_frame->show();
}

void Window::Close()
{
    const ScopedValue unasked(m_frame->mustClose, true);
    m_frame->close();
}

void Window::AskToClose()
{
    m_frame->close();
}

void Window::SetTitle(const std::string& title)
{
    m_frame->setWindowTitle(ToQString(title));
}

void Window::SetIcon(const Image& icon)
{
    m_frame->setWindowIcon(QPixmap::fromImage(icon.Native()));
}

void Window::SetMenus(std::vector<Menu> menus)
{
    m_frame->menuBar.SetMenus(std::move(menus));
    m_frame->Arrange();
}

void Window::SetCursor(Cursor cursor)
{
    if (m_frame->surface.cursor().shape() != ToQt(cursor))
        m_frame->surface.setCursor(ToQt(cursor));
}

void Window::SetStatus(const std::string& text)
{
    m_frame->menuBar.SetStatus(text);
}

Size Window::GetSize() const
{
    return m_frame->surface.GetSize();
}

void Window::SetSize(Size size)
{
    m_frame->askedSize = size;
    m_frame->Arrange();
    if (m_frame->isVisible() && !IsFullScreen())
        m_frame->KeepOnScreen();
}

void Window::LetUserResize(Size smallest)
{
    m_frame->isResizable = true;
    m_frame->setMinimumSize(smallest.width, smallest.height);
    m_frame->setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
}

Size Window::GetLargestSize() const
{
    constexpr QSize kWidestFrame(2, 40); // of the usual desktops: ours isn't known before the window shows
    const QSize border = m_frame->isVisible() ? m_frame->frameSize() - m_frame->size() : kWidestFrame;
    const QSize room = m_frame->screen()->availableSize() - border;
    return {room.width(), room.height() - m_frame->MenuHeight()};
}

bool Window::IsFullScreen() const
{
    return m_frame->isFullScreen();
}

void Window::SetFullScreen(bool fullScreen)
{
    if (fullScreen == IsFullScreen() || m_frame->isGuest)
        return;
    // The place is set as well as the state, for desktops without a window manager to act on it.
    if (fullScreen) {
        m_frame->placeOnDesktop = m_frame->geometry();
        m_frame->setMinimumSize(0, 0);
        m_frame->setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
        m_frame->setGeometry(m_frame->screen()->geometry());
        m_frame->setWindowState(Qt::WindowFullScreen);
    } else {
        m_frame->setWindowState(Qt::WindowNoState);
        m_frame->setGeometry(m_frame->placeOnDesktop);
    }
    m_frame->Arrange();
}

Point Window::ToScreen(Point point) const
{
    return FromQt(m_frame->surface.mapToGlobal(ToQt(point)));
}

void Window::Invalidate(const Rect& area)
{
    m_frame->surface.Invalidate(area);
}

void Window::Invalidate()
{
    Invalidate({0, 0, GetSize().width, GetSize().height});
}

void Window::PaintNow()
{
    m_frame->surface.PaintNow();
}

const Image& Window::GetPicture()
{
    return m_frame->surface.DrawDirtyAreas();
}

QWidget& Window::GetSurface()
{
    return m_frame->surface;
}
