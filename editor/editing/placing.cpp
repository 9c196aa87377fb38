#include "editor/editing/placing.h"

#include "catalogue/kinds.h"

std::string WhyNotPlace(CInstCustom& module, Kind kind)
{
    if (std::ssize(module.Insts()) >= CInstCustomContents::kMostInsts)
        return "A module holds 255 components at the most. Select some and make a module of them.";
    if (module.RefusesSecond(kind))
        return "A schematic can have only one of these.";
    if (kind == Kind::ToParentGui && (!module.GetParent() || module.FindChildByKind(kind)))
        return "A module within another can have one of these, and the schematic itself none.";
    return {};
}

CInst& PlaceOrRefuse(CInstCustom& module, Kind kind, Point at)
{
    if (const std::string reason = WhyNotPlace(module, kind); !reason.empty())
        throw Refusal(reason);
    if (CInst* inst = module.AddInst(kind, OnGridOrRefused(at)))
        return *inst;
    throw Refusal("That component can't be placed here.");
}

CLink& ConnectOrRefuse(CInstOutput* start, CInstInput* end)
{
    if (CLink* link = start && end ? start->GetOwner().GetParent()->Connect(*start, *end) : nullptr)
        return *link;
    throw Refusal("That link can't be made.");
}
