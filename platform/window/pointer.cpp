#include "platform/window/pointer.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/window/qt/pointer_trail.h"

#include <QCursor>
#include <QGuiApplication>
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
