#pragma once

#include "engine/streams/stream_component.h"

/// All ones in the lanes where it holds. Greater is "not less or equal", and so holds for what is not a number.
class StreamComparison : public CInstDynBase2 {
protected:
    /// As cmpps numbers them.
    enum Predicate { kLess = 1, kLessOrEqual = 2, kNotLess = 5, kNotLessOrEqual = 6 };

    StreamComparison(const Placement& placement, Predicate predicate) : CInstDynBase2(placement)
    {
        Recompile("movaps xmm0,in0; cmpps xmm0,in1," + std::to_string(predicate) + "; movaps out0,xmm0;");
    }
};

struct CInstDynLess : StreamComparison {
    explicit CInstDynLess(const Placement& placement) : StreamComparison(placement, kLess) {}
};

struct CInstDynLessEqual : StreamComparison {
    explicit CInstDynLessEqual(const Placement& placement) : StreamComparison(placement, kLessOrEqual) {}
};

struct CInstDynGreater : StreamComparison {
    explicit CInstDynGreater(const Placement& placement) : StreamComparison(placement, kNotLessOrEqual) {}
};

struct CInstDynGreaterEqual : StreamComparison {
    explicit CInstDynGreaterEqual(const Placement& placement) : StreamComparison(placement, kNotLess) {}
};
