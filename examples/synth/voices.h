#pragma once

#include "model/recipe.h"

/// The sound: two sawtooths through a low-pass, shaped by an envelope, for up to sixteen notes at once.
///
/// Its inputs are "MIDI", "Interval" in semitones, "Detune" in cents, "Cutoff" in hertz, "Resonance", "Sweep" in
/// octaves, "Attack", "Decay" and "Release" in milliseconds, and "Blend", "Sustain" and "Volume" in percent. Its output
/// is Mono.
Recipe AddVoices(const Recipe& parent, Point at);
