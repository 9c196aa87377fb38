/// Arithmetic on whole arrays of Floats.
#pragma once

#include "components/data/operator.h"
#include "model/messages/point_array.h"

namespace arrays {

template <class Function>
FloatArray Each(const FloatArray& array, Function function)
{
    FloatArray result(array.size());
    std::ranges::transform(array, result.begin(), function);
    return result;
}

/// As long as the longer.
FloatArray Sum(const FloatArray& a, const FloatArray& b);
/// As long as the shorter.
FloatArray Product(const FloatArray& a, const FloatArray& b);

} // namespace arrays

// clang-format off
CACHED_OPERATOR(CInstFloatArrayAdd,       FloatArray, (const FloatArray& a, float b),             arrays::Each(a, [b](float x) { return x + b; }));
CACHED_OPERATOR(CInstFloatArrayMult,      FloatArray, (const FloatArray& a, float b),             arrays::Each(a, [b](float x) { return x * b; }));
CACHED_OPERATOR(CInstFloatArrayAddArray,  FloatArray, (const FloatArray& a, const FloatArray& b), arrays::Sum(a, b));
CACHED_OPERATOR(CInstFloatArrayMultArray, FloatArray, (const FloatArray& a, const FloatArray& b), arrays::Product(a, b));
// clang-format on

class CInstGraphSum : public CInstComputedHolder<float> {
    using CInstComputedHolder::CInstComputedHolder;
    void Compute(int id) override;
};

/// The first of the largest entries, and where it stands.
class CInstGraphMax : public CInstComputedHolder<float> {
    using CInstComputedHolder::CInstComputedHolder;
    enum { kIndex, kLargest };

    void Compute(int id) override;
    void L2R_Trigger(int id, int in) override;
    int R2L_GetInt(int id, int out) override { return R2L_GetFloat(id, kLargest), m_index; }

    int m_index = 0;
};

/// In ascending order, with NaNs at the end.
class CInstGraphSort : public CInstComputedHolder<FloatArray> {
    using CInstComputedHolder::CInstComputedHolder;

    void Compute(int id) override;
};

/// "Decibel".
class CInstGraphLog : public CInstComputedHolder<FloatArray> {
    using CInstComputedHolder::CInstComputedHolder;

    void Compute(int id) override;
    void L2R_Trigger(int id, int in) override;
};

/// Scales an array so that it reaches 1 or -1.
class CInstGraphNorm : public CInstRecordedHolder<FloatArray, 102> {
    using CInstRecordedHolder::CInstRecordedHolder;

    void Compute(int id);
    void L2R_Trigger(int id, int in) override;
    void Recover() override { Compute(NewTriggerId()); }

    OncePerId m_trigger;
};

/// "Graph To Point Array". No trigger passes it: the component that draws the points pulls them.
class CInstGraphToPA : public CInst {
    using CInst::CInst;

    enum { kX, kY };

    const PointArray* R2L_GetPointArray(int id, int out) override
    {
        return &(m_points = {Pull<FloatArray>(In(kX), id), Pull<FloatArray>(In(kY), id)});
    }

    PointArray m_points;
};
