#include "model/module/built_in_module.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"
#include "model/module/ports.h"

namespace {

template <class Connectors, class Pins, class Apply>
void ForEachWithPin(const Connectors& connectors, const Pins& pins, Apply apply)
{
    for (size_t i = 0; i < std::min(connectors.size(), pins.size()); ++i)
        apply(*connectors[i], pins[i]);
}

} // namespace

CInstCustomPrimitive::CInstCustomPrimitive(const Placement& placement, ModuleResource id) : CInstCustom(placement)
{
    // As in any module, the connectors are the ports' outsides. Here they take the place of the symbol's.
    while (InputCount() > 0)
        Drop(TakeInput(0));
    while (OutputCount() > 0)
        Drop(TakeOutput(0));
    FillFromResource(*this, id);

    // Without its resource it still has its connectors, which lead nowhere.
    const auto inputs = GetSymbol().GetInputs();
    const auto outputs = GetSymbol().GetOutputs();
    for (size_t in = InputCount(); in < inputs.size(); ++in)
        AddInst(Kind::ModuleInput, {})->SetOutputType(0, inputs[in].type);
    for (size_t out = OutputCount(); out < outputs.size(); ++out)
        AddInst(Kind::ModuleOutput, {})->SetInputType(0, outputs[out].type);

    const auto dress = [](Connector& connector, const Pin& pin) {
        connector.SetType(pin.type);
        connector.SetName(std::string(pin.text));
    };
    ForEachWithPin(Inputs(), inputs, dress);
    ForEachWithPin(Outputs(), outputs, dress);
}

void CInstCustomPrimitive::RecalcSize()
{
    CInstCustom::RecalcSize();
    const auto place = [](Connector& connector, const Pin& pin) { connector.SetPinOffset({pin.x, pin.y}); };
    ForEachWithPin(Inputs(), GetSymbol().GetInputs(), place);
    ForEachWithPin(Outputs(), GetSymbol().GetOutputs(), place);
}
