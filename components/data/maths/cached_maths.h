/// The costlier functions of Floats. They reckon when a trigger comes, and keep the result for the pulls that follow.
#pragma once

#include "model/inst.h"

class CInstCachedFunction : public CInst {
public:
    using CInst::CInst;

protected:
    virtual float Compute(int id) = 0;
    /// Whether a pull that belongs to no trigger of its own reckons anew.
    virtual bool RecomputesFor(int id) = 0;

    void OnInputLinksChanged(int in) override;

private:
    void L2R_Trigger(int id, int in) override;
    float R2L_GetFloat(int id, int out) override;

    OncePerId m_trigger;
    std::optional<float> m_result;
};

/// Sine, cosine and their kin, by kind. Outside a function's domain the result is 0.
class CInstFloatMaths : public CInstCachedFunction {
    using CInstCachedFunction::CInstCachedFunction;
    float Compute(int id) override;
    bool RecomputesFor(int id) override { return true; }
};

class CInstFloatTan : public CInstFloatMaths {
    using CInstFloatMaths::CInstFloatMaths;
};

class CInstFloatLog : public CInstCachedFunction {
    using CInstCachedFunction::CInstCachedFunction;
    float Compute(int id) override;
    bool RecomputesFor(int id) override { return false; }
};

class CInstFloatPow : public CInstCachedFunction {
    using CInstCachedFunction::CInstCachedFunction;
    float Compute(int id) override;
    bool RecomputesFor(int id) override { return m_pull.Enter(id) && InTriggerFanOut(); }

    OncePerId m_pull;
};
