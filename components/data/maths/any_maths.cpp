#include "components/data/maths/any_maths.h"

#include "model/wiring/wire.h"
#include "platform/text/numbers.h"

using Type = ConnectorType;

namespace {

// The smallest int divided by -1 would trap the processor.

int Quotient(int a, int b)
{
    return b == 0 ? -1 : b == -1 ? -a : a / b;
}

int Remainder(int a, int b)
{
    return b == 0 ? -1 : b == -1 ? 0 : a % b;
}

float WholeRemainder(float a, float b)
{
    return Remainder(TruncateToInt(a), TruncateToInt(b));
}

} // namespace

CInstAllMult::CInstAllMult(const Placement& placement)
    : CInstAnyOperator(placement,
                       {[](float a, float b) { return a * b; }, [](int a, int b) { return a * b; }, Type::Graph, true})
{
}

CInstAllDiv::CInstAllDiv(const Placement& placement)
    : CInstAnyOperator(placement, {[](float a, float b) { return a / b; }, Quotient, Type::FloatArray, false})
{
}

CInstAllModulus::CInstAllModulus(const Placement& placement)
    : CInstAnyOperator(placement, {WholeRemainder, Remainder, Type::FloatArray, false})
{
}

CInstAnyOperator::CInstAnyOperator(const Placement& placement, const Operation& operation)
    : CInst(placement), m_operation(operation)
{
}

bool CInstAnyOperator::HasGraph() const
{
    return In(kFirst).GetType() == m_operation.graphType && In(kSecond).GetType() == Type::Float;
}

void CInstAnyOperator::L2R_Trigger(int id, int in)
{
    if (!m_trigger.Enter(id) || (in == kSecond && !m_operation.secondInputTriggers))
        return;
    if (const FloatArray* graph = HasGraph() ? In(kFirst).GetGraph(id) : nullptr) {
        m_graph = FloatArray(*graph);
        const float operand = In(kSecond).GetFloat(id);
        for (float& value : *m_graph)
            value = m_operation.onFloats(value, operand);
    }
    Out(0).SendTrigger(id);
}

void CInstAnyOperator::R2L_GetSources(Wire& wire, int)
{
    wire.relays.push_back(this);
}

void CInstAnyOperator::L2R_GetConsumers(Wire& wire, int)
{
    wire.relays.push_back(this);
}

void CInstAnyOperator::SettleType()
{
    for (const auto& input : Inputs()) {
        Wire wire;
        wire.AddSourcesOf(*input);
        input->SetType(wire.TypeFor(input->GetType()));
    }
    Wire wire;
    wire.AddConsumersOf(Out(0));
    Out(0).SetType(wire.TypeFor(Out(0).GetType()));
}
