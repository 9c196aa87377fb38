#pragma once

/// Filters of two poles and two zeros. A cutoff of 1 is half the sample rate, and the resonance is the filter's Q.

#include "engine/streams/stream_component.h"

/// A low-pass of two equal sections.
struct CInstFilterLP : CInstDynBase2 {
    explicit CInstFilterLP(const Placement& placement);
};

/// The five coefficients of one such section.
struct CInstDynFilterCoefs : CInstDynBase2 {
    explicit CInstDynFilterCoefs(const Placement& placement);
};

/// One section that takes its coefficients from its inputs.
struct CInstDynFilter2P2Z : CInstDynBase2 {
    explicit CInstDynFilter2P2Z(const Placement& placement);
};
