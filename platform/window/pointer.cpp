#include "platform/window/pointer.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/window/qt/free_pointer.h"
#include "platform/window/qt/pointer_trail.h"

#include <QCursor>
#include <QGuiApplication>
#include <QScreen>

namespace {

/// From a jump of the pointer until the events have caught up with it.
bool eventsLagBehind = false;

std::weak_ptr<FreePointer> freePointer;

} // namespace

Point GetPointerPosition()
{
    return FromQt(QCursor::pos());
}

void MovePointer(Point to)
{
    if (const auto pointer = freePointer.lock())
        return pointer->MoveTo(ToQt(to));
    QCursor::setPos(ToQt(to));
    eventsLagBehind = true;
}

std::shared_ptr<void> FreePointerFromEdges(Point press)
{
    auto pointer = freePointer.lock();
    if (!pointer)
        freePointer = pointer = std::make_shared<FreePointer>(ToQt(press));
    return pointer;
}

QPoint CurrentPointerPosition(QPoint reported)
{
    const QPoint actual = eventsLagBehind ? QCursor::pos() : reported;
    eventsLagBehind = actual != reported;
    const auto pointer = freePointer.lock();
    return pointer ? pointer->Locate(actual) : actual;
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
