#pragma once

#include "engine/streams/stream_component.h"

/// As cmpps numbers them.
enum class Predicate { Less = 1, LessOrEqual = 2, NotLess = 5, NotLessOrEqual = 6 };

/// All ones in the lanes where it holds. Greater is "not less or equal", and so holds for NaN.
template <Predicate predicate>
class StreamComparison : public CInstDynBase2 {
public:
    explicit StreamComparison(const Placement& placement) : CInstDynBase2(placement)
    {
        const std::string number = std::to_string(static_cast<int>(predicate));
        Recompile("movaps xmm0,in0; cmpps xmm0,in1," + number + "; movaps out0,xmm0;");
    }
};

// clang-format off
struct CInstDynLess         : StreamComparison<Predicate::Less>           { using StreamComparison::StreamComparison; };
struct CInstDynLessEqual    : StreamComparison<Predicate::LessOrEqual>    { using StreamComparison::StreamComparison; };
struct CInstDynGreater      : StreamComparison<Predicate::NotLessOrEqual> { using StreamComparison::StreamComparison; };
struct CInstDynGreaterEqual : StreamComparison<Predicate::NotLess>        { using StreamComparison::StreamComparison; };
// clang-format on
