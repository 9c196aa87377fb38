#pragma once

#include "model/recipe.h"

/// Reads a tune such as "C3 - Eb3 G3 | F#4 -" from its input "Text". "Notes" is a Float Array of MIDI notes with 0 for
/// each rest, as far as the text could be read; "Readable" says whether that was to its end.
Recipe AddReader(const Recipe& parent, Point at);
