#include "platform/window/pointer.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/window/qt/free_pointer.h"
#include "platform/window/qt/pointer_trail.h"

#include <QApplication>
#include <QCursor>
#include <QScreen>

namespace {

/// From a jump of the pointer until the events have caught up with it.
bool eventsLagBehind = false;

} // namespace

Point GetPointerPosition()
{
    return FromQt(QCursor::pos());
}

void MovePointer(Point to)
{
    QCursor::setPos(ToQt(to));
    eventsLagBehind = true;
}

std::shared_ptr<void> FreePointerFromEdges(Point press)
{
    static std::weak_ptr<FreePointer> shared; // by all components that the press drags

    eventsLagBehind = false; // the press has caught up
    auto pointer = shared.lock();
    if (!pointer)
        shared = pointer = std::make_shared<FreePointer>(QApplication::widgetAt(ToQt(press)));
    return pointer;
}

QPoint CurrentPointerPosition(QPoint reported)
{
    if (!eventsLagBehind)
        return reported;
    const QPoint actual = QCursor::pos();
    eventsLagBehind = actual != reported;
    return actual;
}

HiddenPointer::HiddenPointer()
{
    QGuiApplication::setOverrideCursor(Qt::BlankCursor);
}

HiddenPointer::~HiddenPointer()
{
    QGuiApplication::restoreOverrideCursor();
}

bool IsPointerHidden()
{
    return QGuiApplication::overrideCursor() != nullptr;
}

Rect GetScreenAround(Point point)
{
    const QScreen* screen = QGuiApplication::screenAt(ToQt(point));
    return FromQt((screen ? screen : QGuiApplication::primaryScreen())->geometry());
}
