#pragma once

#include "../kit/painter.h"

/// Keys that light up with the notes that they hear. What is played on them goes through the air, to the modules
/// beside.
void AddKeyboard(const Painter& panel, const RectF& place, Point at, Ingredient midi);

inline constexpr char kKeysChannel[] = "Keys";
