/// The superseded operators whose connectors take any type.
#pragma once

#include "components/data/operator.h"

class CInstAllAdd : public CInstOperator {
    using CInstOperator::CInstOperator;
    float R2L_GetFloat(int id, int out) override { return ApplyToInputs(Add, *this, {id}); }
    bool IsInputTypeChoosable(int in) const override { return true; }

    static float Add(float a, float b) { return a + b; }
};

/// Computes with Floats or Ints when it is pulled, and with a graph and a Float when it is triggered.
class CInstAnyOperator : public CInst {
protected:
    struct Operation {
        float (*onFloats)(float, float);
        int (*onInts)(int, int);
        ConnectorType graphType; ///< of a first input that is taken for a graph
        bool secondInputTriggers;
    };

    CInstAnyOperator(const Placement& placement, const Operation& operation);

private:
    enum { kFirst, kSecond };

    bool HasGraph() const;

    void L2R_Trigger(int id, int in) override;
    float R2L_GetFloat(int id, int out) override { return ApplyToInputs(m_operation.onFloats, *this, {id}); }
    int R2L_GetInt(int id, int out) override { return ApplyToInputs(m_operation.onInts, *this, {id}); }
    const FloatArray* R2L_GetGraph(int id, int out) override { return HasGraph() && m_graph ? &*m_graph : nullptr; }

    void R2L_GetSources(Wire& wire, int out) override;
    void L2R_GetConsumers(Wire& wire, int in) override;
    void SettleType() override;
    void Refresh() override { SettleType(); }

    Operation m_operation;
    OncePerId m_trigger;
    std::optional<FloatArray> m_graph;
};

struct CInstAllMult : CInstAnyOperator {
    explicit CInstAllMult(const Placement& placement);
};

struct CInstAllDiv : CInstAnyOperator {
    explicit CInstAllDiv(const Placement& placement);
};

struct CInstAllModulus : CInstAnyOperator {
    explicit CInstAllModulus(const Placement& placement);
};
