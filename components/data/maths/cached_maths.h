/// The costlier functions of Floats.
#pragma once

#include "components/data/operator.h"

#include <cmath>

/// Sine, cosine and their kin, by kind. Outside a function's domain the result is 0.
class CInstFloatMaths : public CInstCachedOperator<float> {
    using CInstCachedOperator::CInstCachedOperator;
    void Compute(int id) override { m_value = Function(In(0).GetFloat(id)); }
    float Function(double x) const;
};

class CInstFloatTan : public CInstFloatMaths {
    using CInstFloatMaths::CInstFloatMaths;
};

CACHED_OPERATOR(CInstFloatLog, float, (float x), x > 0 ? std::log10(double{x}) : 0);
CACHED_OPERATOR(CInstFloatPow, float, (float exponent, float base), std::pow(double{base}, double{exponent}));
