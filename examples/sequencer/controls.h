#pragma once

#include "../kit/painter.h"

/// A line to type into. Its output is the text, once that is finished.
Recipe AddTuneField(const Painter& panel, const RectF& place, Point at, const char* tune);

/// Shows the "Notes" by their pitches, lights the one at "Position", and says so when the tune isn't "Readable".
Recipe AddStepsDisplay(const Painter& panel, const RectF& place, Point at);

/// A button that goes on and off. Its outputs are "Pressed", a trigger, and "On".
Recipe AddButton(const Painter& panel, const RectF& place, Point at, const char* name, bool on);
