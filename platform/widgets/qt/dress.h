#pragma once

#include "platform/widgets/text_look.h"

#include <QWidget>

/// Gives a widget this look and no frame, whatever the application's style says.
void Dress(QWidget& widget, const TextLook& look);
