#include "components/dsp/doubles/double_base.h"

#include "catalogue/symbol.h"

namespace {

using enum ConnectorType;

bool IsDouble(const Connector& connector, const auto& declaredPins)
{
    return declaredPins[connector.GetIndex()].type == StreamDouble;
}

/// Calls `visit` for each connector that the component's symbol declares as double.
void ForEachDouble(const CInst& inst, auto visit)
{
    for (const auto& output : inst.Outputs())
        if (IsDouble(*output, inst.GetSymbol().GetOutputs()))
            visit(*output);
    for (const auto& input : inst.Inputs())
        if (IsDouble(*input, inst.GetSymbol().GetInputs()))
            visit(*input);
}

ConnectorType DoubleForm(ConnectorType type)
{
    switch (type) {
    case Poly: return PolyDouble;
    case Mono: return MonoDouble;
    case Mono4: return Mono4Double;
    default: return StreamDouble;
    }
}

} // namespace

CInstDynBase2Double::CInstDynBase2Double(const Placement& placement) : CInstDynBase2(placement)
{
    ForEachDouble(*this, [](Connector& connector) { connector.SetType(Stream); });
}

CInstDynBase2::OutputSlot CInstDynBase2Double::GetOutputSlot(int out) const
{
    if (IsDouble(Out(out), GetSymbol().GetOutputs()))
        return {kLaneCount * sizeof(double), DataLayout::Shape::Doubles};
    return {};
}

void CInstDynBase2Double::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    CInst::DrawBox(graphics, zoom, at);
    ForEachDouble(*this, [&](const Connector& connector) {
        const PointF centre = at + ToPointF(connector.GetPinOffset());
        Pin{DoubleForm(connector.GetType())}.Draw(graphics, zoom, centre.x, centre.y);
    });
}
