#pragma once

#include "../kit/painter.h"

/// The dark ground of a display. Answers the part of it to draw in.
RectF DrawWell(const Painter& screen, SizeF size);

/// Two periods of two sawtooths. The blend runs from 0 to 1.
void AddWaveDisplay(const Painter& panel, const RectF& place, const Formula& blend, const Formula& semitones,
                    const Formula& cents);

/// The low-pass's level over frequency, from 40 Hz to 20 kHz.
void AddFilterDisplay(const Painter& panel, const RectF& place, const Formula& hertz, const Formula& resonance);

/// The envelope's outline. All four are knobs' turns, from 0 to 1.
void AddEnvelopeDisplay(const Painter& panel, const RectF& place, const Formula& attack, const Formula& decay,
                        const Formula& sustain, const Formula& release);

/// A wedge that grows with the volume knob's turn.
void AddVolumeDisplay(const Painter& panel, const RectF& place, const Formula& volume);

/// An echo's repeats, above the middle for the left and below it for the right. The time is a knob's turn.
void AddRepeatsDisplay(const Painter& panel, const RectF& place, const Formula& time, const Formula& percentKept);
