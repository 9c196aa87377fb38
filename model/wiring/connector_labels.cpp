#include "model/wiring/connector_labels.h"

#include "catalogue/symbol.h"
#include "model/module/module.h"
#include "model/module/ports.h"

namespace {

template <class Pins>
std::string PinLabel(const Pins& pins, size_t index)
{
    return index < pins.size() ? std::string(pins[index].label) : "";
}

} // namespace

std::string LabelOf(const CInstInput& input)
{
    if (const CInstCustom* module = input.GetOwner().AsModule())
        return module->InPorts()[input.GetIndex()]->GetLabel();
    return PinLabel(input.GetOwner().GetSymbol().GetInputs(), input.GetIndex());
}

std::string LabelOf(const CInstOutput& output)
{
    if (const CInstCustom* module = output.GetOwner().AsModule())
        return module->OutPorts()[output.GetIndex()]->GetLabel();
    return PinLabel(output.GetOwner().GetSymbol().GetOutputs(), output.GetIndex());
}
