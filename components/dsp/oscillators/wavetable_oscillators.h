#pragma once

/// Oscillators without aliasing. Row n of a wavetable holds a wave of n harmonics, and for every sample they read the
/// row whose highest harmonic still lies below half the sample rate.

#include "components/dsp/oscillators/oscillator.h"

struct CInstPolySaw : Oscillator {
    explicit CInstPolySaw(const Placement& placement);
};

/// With half the harmonics that would fit.
struct CInstPolySaw2 : Oscillator {
    explicit CInstPolySaw2(const Placement& placement);
};

/// With twice as many, to let aliasing be heard.
struct CInstPolySawDB : Oscillator {
    explicit CInstPolySawDB(const Placement& placement);
};

/// Row n of its table holds n odd harmonics, so it reads a row half as high as the saw does.
struct CInstPolyTri : Oscillator {
    explicit CInstPolyTri(const Placement& placement);
};

/// Without interpolation or sync. Here a frequency of 1 is the whole sample rate.
struct CInstPolySawNI : Oscillator {
    explicit CInstPolySawNI(const Placement& placement);
};
