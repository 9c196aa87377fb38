#pragma once

/// Streams in double precision, for what a float would spoil: a long phase, a count of samples.

#include "engine/streams/stream_component.h"

/// The x87 unit takes one lane at a time. In the text, # stands for a float's element and @ for a double's.
class DoubleOperator : public CInstDynBase2 {
protected:
    DoubleOperator(const Placement& placement, std::string_view laneText);
};

struct CInstS2D : DoubleOperator {
    explicit CInstS2D(const Placement& at) : DoubleOperator(at, "fld in0[#]; dfstp out0[@];") {}
};

struct CInstD2S : DoubleOperator {
    explicit CInstD2S(const Placement& at) : DoubleOperator(at, "dfld in0[@]; fstp out0[#];") {}
};

struct CInstDynDAdd : DoubleOperator {
    explicit CInstDynDAdd(const Placement& at) : DoubleOperator(at, "dfld in0[@]; dfld in1[@]; fadd; dfstp out0[@];") {}
};

struct CInstDynDSub : DoubleOperator {
    explicit CInstDynDSub(const Placement& at) : DoubleOperator(at, "dfld in0[@]; dfld in1[@]; fsub; dfstp out0[@];") {}
};

struct CInstDynDMult : DoubleOperator {
    explicit CInstDynDMult(const Placement& at) : DoubleOperator(at, "dfld in0[@]; dfld in1[@]; fmul; dfstp out0[@];")
    {
    }
};

/// Ties go to the even integer.
struct CInstD2I : DoubleOperator {
    explicit CInstD2I(const Placement& at) : DoubleOperator(at, "dfld in0[@]; frndint; dfstp out0[@];") {}
};
