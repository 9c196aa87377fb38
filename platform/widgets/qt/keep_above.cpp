#include "platform/widgets/qt/keep_above.h"

#include "platform/application.h"

#include <QGuiApplication>
#include <QWidget>
#include <QWindow>

#include <algorithm>

#include <X11/Xlib.h> // last, for its many macros

namespace {

/// The window on the desktop in which another program's window lies. The window manager has marked it with its state.
XID FindTopLevel(Display* display, XID window)
{
    int count = 0;
    Atom* const marks = XListProperties(display, window, &count);
    const bool isMarked = std::count(marks, marks + count, XInternAtom(display, "WM_STATE", False));
    XFree(marks);

    XID root = 0, parent = 0, *children = nullptr;
    unsigned childCount = 0;
    if (isMarked || !XQueryTree(display, window, &root, &parent, &children, &childCount))
        return window;
    XFree(children);
    return parent == root ? window : FindTopLevel(display, parent);
}

} // namespace

void KeepAbove(QWidget& dialog, const QWidget& owner)
{
    if (!Application::HasDisplay())
        return;
    dialog.winId(); // only a window that the desktop knows of can be kept above another
    QWindow* below = owner.window()->windowHandle();
    if (const QWindow* studio = below ? below->parent() : nullptr) {
        Display* const display = qApp->nativeInterface<QNativeInterface::QX11Application>()->display();
        below = QWindow::fromWinId(FindTopLevel(display, studio->winId()));
        QObject::connect(&dialog, &QObject::destroyed, below, &QObject::deleteLater);
    }
    dialog.windowHandle()->setTransientParent(below);
}
