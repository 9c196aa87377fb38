#pragma once

#include "../kit/painter.h"

/// Three octaves of keys that play when they are clicked, and light up whoever plays them. The upper two show the
/// letters that play them on the computer's keyboard. Its Midi output has what comes in, and its own notes.
Ingredient AddKeyboard(const Painter& panel, const RectF& place, Ingredient midi);
