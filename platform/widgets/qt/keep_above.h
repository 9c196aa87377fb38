#pragma once

class QWidget;

/// Has the desktop keep a dialog above its owner, or above the studio's window that the owner lies in.
void KeepAbove(QWidget& dialog, const QWidget& owner);
