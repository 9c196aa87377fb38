#pragma once

#include "../kit/painter.h"

/// The low-pass's level over frequency, from 40 Hz to 20 kHz.
void AddFilterDisplay(const Painter& panel, const RectF& place, const Formula& hertz, const Formula& resonance);

/// The envelope's outline. All four are knobs' turns, from 0 to 1.
void AddEnvelopeDisplay(const Painter& panel, const RectF& place, const Formula& attack, const Formula& decay,
                        const Formula& sustain, const Formula& release);

/// A wedge that grows with the volume knob's turn.
void AddVolumeDisplay(const Painter& panel, const RectF& place, const Formula& volume);
