#pragma once

/// Streams in double precision, for what a float would spoil: a long phase, a count of samples.

#include "components/dsp/code_text.h"
#include "engine/streams/stream_component.h"
#include "platform/text/text.h"

/// The x87 unit takes one lane at a time. In the text, # stands for a float's element and @ for a double's.
template <Literal laneText>
class DoubleOperator : public CInstDynBase2 {
public:
    explicit DoubleOperator(const Placement& placement) : CInstDynBase2(placement)
    {
        std::string lanes;
        for (int lane = 0; lane < kLaneCount; ++lane) // elements count words of 32 bits
            lanes += ReplaceAll(ReplaceAll(laneText.text, "#", std::to_string(lane)), "@", std::to_string(2 * lane));
        Recompile(lanes);
    }
};

// clang-format off
struct CInstS2D      : DoubleOperator<"fld in0[#]; dfstp out0[@];">                      { using DoubleOperator::DoubleOperator; };
struct CInstD2S      : DoubleOperator<"dfld in0[@]; fstp out0[#];">                      { using DoubleOperator::DoubleOperator; };
struct CInstD2I      : DoubleOperator<"dfld in0[@]; frndint; dfstp out0[@];">            { using DoubleOperator::DoubleOperator; }; ///< ties go to the even integer
struct CInstDynDAdd  : DoubleOperator<"dfld in0[@]; dfld in1[@]; fadd; dfstp out0[@];">  { using DoubleOperator::DoubleOperator; };
struct CInstDynDSub  : DoubleOperator<"dfld in0[@]; dfld in1[@]; fsub; dfstp out0[@];">  { using DoubleOperator::DoubleOperator; };
struct CInstDynDMult : DoubleOperator<"dfld in0[@]; dfld in1[@]; fmul; dfstp out0[@];">  { using DoubleOperator::DoubleOperator; };
// clang-format on
