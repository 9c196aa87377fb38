#pragma once

#include "components/dsp/code_text.h"
#include "engine/streams/stream_component.h"

/// One SSE instruction between two streams.
template <Literal instruction>
class StreamOperator : public CInstDynBase2 {
public:
    explicit StreamOperator(const Placement& placement) : CInstDynBase2(placement)
    {
        static const std::string text =
            Fill("movaps xmm0,in0; {operate} xmm0,in1; movaps out0,xmm0;", {{"operate", instruction.text}});
        Recompile(text);
    }
};

// clang-format off
struct CInstDynAdd    : StreamOperator<"addps"> { using StreamOperator::StreamOperator; };
struct CInstDynSub    : StreamOperator<"subps"> { using StreamOperator::StreamOperator; };
struct CInstDynMult   : StreamOperator<"mulps"> { using StreamOperator::StreamOperator; };
struct CInstDynDiv    : StreamOperator<"divps"> { using StreamOperator::StreamOperator; };
struct CInstDynMax    : StreamOperator<"maxps"> { using StreamOperator::StreamOperator; };
struct CInstDynMin    : StreamOperator<"minps"> { using StreamOperator::StreamOperator; };
struct CInstDynAddInt : StreamOperator<"paddd"> { using StreamOperator::StreamOperator; };
// clang-format on

/// The processor's estimate, good to 12 bits.
struct CInstDynOneOverX : CInstDynBase2 {
    explicit CInstDynOneOverX(const Placement& placement) : CInstDynBase2(placement)
    {
        Recompile("movaps xmm0,in0; rcpps xmm0,xmm0; movaps out0,xmm0;");
    }
};
