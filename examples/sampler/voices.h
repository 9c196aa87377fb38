#pragma once

#include "model/recipe.h"

/// The sound: a module with inputs for MIDI, an instrument's waves and zones, the envelope and the volume.
Recipe AddSamplerVoices(const Recipe& parent, Point at);
