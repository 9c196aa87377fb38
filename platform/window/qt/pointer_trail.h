#pragma once

#include <QPoint>

/// Where the pointer is, given where a move event says it was. The two differ for the events that `MovePointer`
/// overtook.
QPoint CurrentPointerPosition(QPoint reported);
