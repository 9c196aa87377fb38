#include "platform/window/pointer.h"

#include "platform/drawing/qt/conversions.h"
#include "platform/window/qt/free_pointer.h"

#include <QApplication>
#include <QCursor>
#include <QScreen>

Point GetPointerPosition()
{
    return FromQt(QCursor::pos());
}

void MovePointer(Point to)
{
    QCursor::setPos(ToQt(to));
}

std::shared_ptr<void> FreePointerFromEdges(Point press)
{
    static std::weak_ptr<FreePointer> shared; // by all components that the press drags
    auto pointer = shared.lock();
    if (!pointer)
        shared = pointer = std::make_shared<FreePointer>(QApplication::widgetAt(ToQt(press)));
    return pointer;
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
