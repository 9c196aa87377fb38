#pragma once

#include "platform/window/input.h"

#include <QKeyEvent>

/// From now on a key that is held repeats as presses alone. By default X11 sends a release before each, which the
/// toolkit only mostly tells from a real one: a held note would stutter.
void RepeatKeysWithoutReleases();

/// As the keyboard is now, ahead of the events that wait.
bool IsKeyDown(quint32 nativeKey);

Modifiers FromQt(Qt::KeyboardModifiers modifiers);

/// A first press of the event's key. The virtual key is 0 for a key that schematics have no number for.
KeyEvent ToKeyPress(const QKeyEvent& event);
