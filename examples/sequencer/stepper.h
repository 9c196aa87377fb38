#pragma once

#include "model/recipe.h"

/// Walks through the "Notes", one every "Step" ticks of 10 ms, and tells its "Position". A trigger at "Play" stops and
/// starts it. At the end it begins again, or with "Bounce" turns round.
Recipe AddStepper(const Recipe& parent, Point at);

/// Sends the note at each "Position" of the "Notes" as "MIDI", for "Length" percent of a "Step".
Recipe AddPlayer(const Recipe& parent, Point at);
