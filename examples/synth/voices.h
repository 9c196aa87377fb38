#pragma once

#include "model/recipe.h"

/// The sound: a sawtooth through a low-pass, shaped by an envelope, for up to sixteen notes at once.
///
/// Its inputs are "MIDI", "Cutoff" in hertz, "Q", "Sweep" in octaves, "Attack", "Decay" and "Release" in milliseconds,
/// and "Sustain" and "Volume" in percent. Its output is Mono.
Recipe AddVoices(const Recipe& parent);
