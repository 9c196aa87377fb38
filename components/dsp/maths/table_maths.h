#pragma once

/// Functions that are read from the sine table.

#include "engine/streams/stream_component.h"

/// sin(x pi / 2) for x up to 0.997, anew on every fourth sample.
struct CInstDynMathSine : CInstDynBase2 {
    explicit CInstDynMathSine(const Placement& placement);
};

/// cos(x pi / 2), likewise.
struct CInstDynMathCosine : CInstDynBase2 {
    explicit CInstDynMathCosine(const Placement& placement);
};

/// Despite its name, cos(2 pi x), which is what schematics have always had from it.
struct CInstDynMathTan : CInstDynBase2 {
    explicit CInstDynMathTan(const Placement& placement);
};
