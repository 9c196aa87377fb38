#pragma once

#include "engine/streams/stream_component.h"

/// One SSE instruction between two streams.
class StreamOperator : public CInstDynBase2 {
protected:
    StreamOperator(const Placement& placement, const std::string& instruction) : CInstDynBase2(placement)
    {
        Recompile("movaps xmm0,in0;" + instruction + " xmm0,in1; movaps out0,xmm0;");
    }
};

struct CInstDynAdd : StreamOperator {
    explicit CInstDynAdd(const Placement& placement) : StreamOperator(placement, "addps") {}
};

struct CInstDynSub : StreamOperator {
    explicit CInstDynSub(const Placement& placement) : StreamOperator(placement, "subps") {}
};

struct CInstDynMult : StreamOperator {
    explicit CInstDynMult(const Placement& placement) : StreamOperator(placement, "mulps") {}
};

struct CInstDynDiv : StreamOperator {
    explicit CInstDynDiv(const Placement& placement) : StreamOperator(placement, "divps") {}
};

struct CInstDynMax : StreamOperator {
    explicit CInstDynMax(const Placement& placement) : StreamOperator(placement, "maxps") {}
};

struct CInstDynMin : StreamOperator {
    explicit CInstDynMin(const Placement& placement) : StreamOperator(placement, "minps") {}
};

struct CInstDynAddInt : StreamOperator {
    explicit CInstDynAddInt(const Placement& placement) : StreamOperator(placement, "paddd") {}
};

/// The processor's estimate, good to 12 bits.
struct CInstDynOneOverX : CInstDynBase2 {
    explicit CInstDynOneOverX(const Placement& placement) : CInstDynBase2(placement)
    {
        Recompile("movaps xmm0,in0; rcpps xmm0,xmm0; movaps out0,xmm0;");
    }
};
