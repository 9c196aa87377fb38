/// The costlier functions of Floats.
#pragma once

#include "components/data/operator.h"

#include <cmath>

/// Sine, cosine and their kin, by kind. Outside a function's domain the result is 0.
class CInstFloatMaths : public CInstCachedOperator<float> {
    using CInstCachedOperator::CInstCachedOperator;
    void Compute(int id) override { m_value = Function(In(0).GetFloat(id)); }
    bool MayBeOutdated(int id) override { return true; }
    float Function(double x) const;
};

class CInstFloatTan : public CInstFloatMaths {
    using CInstFloatMaths::CInstFloatMaths;
};

class CInstFloatLog : public CInstCachedOperator<float> {
    using CInstCachedOperator::CInstCachedOperator;
    void Compute(int id) override;
    bool MayBeOutdated(int id) override { return false; }
};

CACHED_OPERATOR(CInstFloatPow, float, (float exponent, float base), std::pow(double{base}, double{exponent}));
