#include "support/probe.h"

#include "catalogue/kinds.h"
#include "catalogue/symbol.h"

Probe& Probe::AddTo(CInstCustom& module, Types inputs, Types outputs)
{
    // It borrows the symbol of a kind that has no connectors.
    auto probe = std::make_unique<Probe>(Placement{module.GetSynth(), &module, *::GetSymbol(Kind::Developer), {}});
    for (const ConnectorType type : inputs)
        probe->AddInput(std::make_unique<CInstInput>(*probe, Pin{type}));
    for (const ConnectorType type : outputs)
        probe->AddOutput(std::make_unique<CInstOutput>(*probe, Pin{type}));
    return static_cast<Probe&>(*module.Contents().AddInst(std::move(probe)));
}

void Probe::L2R_Trigger(int id, int)
{
    ++triggers;
    onTrigger(id);
}

void Probe::L2R_ReLinkAll(int id, int in)
{
    if (demands == ConnectorType::None)
        CInst::L2R_ReLinkAll(id, in);
    else
        In(in).SetInOutType(NewTriggerId(), demands);
}
