#include "components/io/presets/routing.h"

#include "catalogue/kinds.h"
#include "model/module/module.h"
#include "model/wiring/link.h"
#include "platform/scope.h"

namespace {

/// The first To Child Presets that a component reaches, by way of first outputs.
CInst* FindPresetChildren(CInst& start, InstList& visited)
{
    if (start.GetKind() == Kind::ToChildPresets)
        return &start;
    if (start.OutputCount() == 0 || std::ranges::count(visited, &start) > 0)
        return nullptr;
    visited.push_back(&start);
    for (const CLink* link : start.Out(0).Links())
        if (CInst* found = FindPresetChildren(link->End().GetOwner(), visited))
            return found;
    return nullptr;
}

/// The one to which a module's own manager is linked, or else that of the nearest module around it.
CInst* FindLinkedPresetChildren(const CInstCustom* module)
{
    for (; module; module = module->GetParent()) {
        InstList visited;
        if (CInst* manager = module->GetPresetComponent(); manager && manager->GetParent() == module)
            if (CInst* found = FindPresetChildren(*manager, visited))
                return found;
    }
    return nullptr;
}

} // namespace

void CInstPresetSection::L2R_SetProgNames(PresetOutline& outline, int in)
{
    outline.text += std::string(2 * outline.level, ' ') + In(kHeading).GetString(NewTriggerId()) + "\r\n";
    const ScopedValue within(outline.level, outline.level + 1);
    PresetRouter::L2R_SetProgNames(outline, in);
}

std::vector<CInstOutput*> CInstPresetChildren::Onward()
{
    InstList ends;
    GetParent()->CollectPresetInsts(ends);
    std::vector<CInstOutput*> outputs;
    for (CInst* end : ends)
        outputs.push_back(&end->Out(0));
    return outputs;
}

void CInstPresetInParent::R2L_PresetChange(int id, CInst& parameter, int)
{
    if (CInst* children = FindLinkedPresetChildren(GetParent()->GetParent()))
        children->In(0).PresetChange(id, parameter);
}
