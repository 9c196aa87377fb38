#pragma once

#include "../panel/knob.h"

/// Sixteen sounds, and the window in which one is chosen: from a list, or by a MIDI program change. The knobs come in
/// the order in which they stand on the panel, and are given their values for each program.
void AddPrograms(const Painter& panel, const RectF& place, Point at, Ingredient midi,
                 std::initializer_list<Knob> knobs);
