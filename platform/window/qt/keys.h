#pragma once

#include "platform/window/input.h"

#include <QKeyEvent>

Modifiers FromQt(Qt::KeyboardModifiers modifiers);

/// A first press of the event's key. The virtual key is 0 for a key that schematics have no number for.
KeyEvent ToKeyPress(const QKeyEvent& event);
