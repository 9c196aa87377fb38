#pragma once

/// Slow sources, computed on every fourth sample and held in between.

#include "components/dsp/oscillators/oscillator.h"

/// From 0 to 1. Its input is what it rises by in four samples.
struct CInstPolySRamp : Oscillator {
    explicit CInstPolySRamp(const Placement& placement);
};

/// Here a frequency of 1 is the whole sample rate.
struct CInstPolySSine : Oscillator {
    explicit CInstPolySSine(const Placement& placement);
};
