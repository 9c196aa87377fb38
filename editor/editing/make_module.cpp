#include "editor/editing/make_module.h"

#include "catalogue/kinds.h"
#include "editor/editing/clipping.h"
#include "editor/editing/placing.h"
#include "model/factory.h"
#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "model/wiring/connector_labels.h"
#include "model/wiring/link.h"

#include <map>
#include <set>

namespace {

constexpr Point kInnerCorner{20, 6};
constexpr int kInputColumn = 4, kGapToOutputs = 6, kRowsPerPort = 5;
constexpr Size kBox{14, 3};

/// A link of which one end goes into the module.
struct Crossing {
    CInst* from;
    int out;
    CInst* to;
    int in;
    CLink::Orders orders;
    bool leadsIn;
    int row;          ///< of the end that goes
    std::string name; ///< for its port
};

std::vector<Crossing> FindCrossings(const InstList& insts)
{
    const auto endsWithin = [&](const CLink* link) { return std::ranges::count(insts, &link->End().GetOwner()) > 0; };
    std::vector<Crossing> crossings;
    for (const CLink* link : insts.front()->GetParent()->Contents().Links()) {
        const CInstOutput& start = link->Start();
        const CInstInput& end = link->End();
        const bool leadsIn = endsWithin(link);
        if (leadsIn == (std::ranges::count(insts, &start.GetOwner()) > 0))
            continue;
        const CInst& source = start.GetOwner();
        // Several outputs of one module would all give its name to their ports.
        const auto leadIn = std::ranges::count_if(
            source.Outputs(), [&](const auto& out) { return std::ranges::any_of(out->Links(), endsWithin); });
        const bool isNamedAfterSource = leadsIn && leadIn == 1 && !source.GetLabel().empty();
        crossings.push_back({&start.GetOwner(), start.GetIndex(), &end.GetOwner(), end.GetIndex(), link->GetOrders(),
                             leadsIn, leadsIn ? end.GetPos().y : start.GetPos().y,
                             isNamedAfterSource ? source.GetLabel() : LabelOf(end)});
    }
    std::ranges::stable_sort(crossings, {}, &Crossing::row);
    return crossings;
}

void Bridge(CInstCustom& module, const std::vector<Crossing>& crossings, int rowShift)
{
    int right = 0;
    for (const auto& inst : module.Insts())
        right = std::max(right, inst->GetRect(1).Right());
    int freeRow[2] = {};

    std::vector<WeakRef<CLink>> links;
    const auto join = [&](CInstOutput* start, CInstInput* end, CLink::Orders orders) {
        CLink* link = start && end ? start->GetOwner().GetParent()->Contents().AddLink(*start, *end) : nullptr;
        if (!link)
            throw Refusal("That link can't be made.");
        link->Arrange(orders, {});
        links.emplace_back(link);
    };
    std::map<std::pair<CInst*, int>, CInstOutput*> farSides;
    for (const Crossing& crossing : crossings) {
        CInstOutput*& farSide = farSides[{crossing.from, crossing.out}];
        if (!farSide) {
            int& free = freeRow[crossing.leadsIn];
            const Point at{crossing.leadsIn ? kInputColumn : std::min(right + kGapToOutputs, kGrid.Right()),
                           std::min(std::max(crossing.row + rowShift - 1, free), kGrid.Bottom())};
            free = at.y + kRowsPerPort;
            CInst& port = PlaceOrRefuse(module, crossing.leadsIn ? Kind::ModuleInput : Kind::ModuleOutput, at);
            port.SetLabel(crossing.name);

            CInstInput& nearSide = crossing.leadsIn ? static_cast<CInstAllIn&>(port).Outside() : port.In(0);
            farSide = crossing.leadsIn ? &port.Out(0) : &static_cast<CInstAllOut&>(port).Outside();
            join(crossing.from->GetOutput(crossing.out), &nearSide, crossing.orders);
        }
        join(farSide, crossing.to->GetInput(crossing.in), crossing.orders);
    }
    CLink::NotifyEndsOf(links);
}

/// A wireless output reaches only the modules below its own, which then hear no output further out on that channel. So
/// the ends of a channel go into the module together, with all that they reach, or stay.
std::set<WirelessChannel> FindStayingChannels(const InstList& insts, const CInstCustom& parent)
{
    const auto goesIn = [&](const CInst* inst) {
        while (inst && std::ranges::count(insts, inst) == 0) {
            const CInstCustom* module = inst->GetParent();
            const CInst* rowOwner = module ? module->GetRowOwner() : nullptr;
            inst = rowOwner ? rowOwner : module;
        }
        return inst != nullptr;
    };
    std::set<WirelessChannel> staying;
    for (const CInstWirelessOut* out : WirelessOutputsOf(parent.GetSynth()).Members())
        if (out->GetBase() == &parent && !(goesIn(out) && std::ranges::all_of(out->MatchedIns(), goesIn)))
            staying.insert(out->GetChannel());
    return staying;
}

} // namespace

void LeaveOutside(InstList& insts, const CInstCustom& parent)
{
    const std::set<WirelessChannel> staying = FindStayingChannels(insts, parent);
    const auto isEndThatStays = [&](const CInst* inst) {
        const auto* end = dynamic_cast<const CInstWireless*>(inst);
        return end && end->IsConnected() && staying.contains(end->GetChannel());
    };
    const auto sendsToNeighbours = [&](const auto& child) {
        return child->GetKind() == Kind::ModuleWirelessOutput && isEndThatStays(child.get());
    };
    const size_t left = std::erase_if(insts, [&](CInst* inst) {
        return dynamic_cast<CInstPort*>(inst) || inst->GetKind() == Kind::ModuleWirelessOutput ||
               isEndThatStays(inst) ||
               (inst->AsModule() && std::ranges::any_of(inst->AsModule()->Insts(), sendsToNeighbours));
    });
    if (insts.empty())
        throw Refusal("None of these can go into a module: ports stay outside, and a wireless link would be cut "
                      "unless you select all that it leads to.");
    if (left > 0)
        LeaveOutside(insts, parent); // what reaches those stays, too
}

CInstCustom& MakeModuleOf(const InstList& insts)
{
    const std::vector<Crossing> crossings = FindCrossings(insts);
    const Rect bounds = BoundsOfPositions(insts);
    CInstCustom& parent = *insts.front()->GetParent();
    CSynth& synth = parent.GetSynth();
    for (CLink* link : parent.Contents().Links()) // the new links are sorted in among those that stay
        link->Arrange(link->GetOrders(), link->BendPoints().All());

    const auto rewiring = synth.Rewiring();
    // It comes alive before it enters: what it takes in must play on, and may have left no room for it until then.
    auto box = synth.Factory().Create(Kind::Module, parent, {bounds.Centre().x, bounds.y});
    CInstCustom& module = *box->AsModule();
    module.SetLive(true);
    module.SetWidth(kBox); // a panel among the components brings its own size
    module.Contents().Adopt(insts);
    parent.Contents().AddInst(std::move(box));
    module.ForEachModule([](const CInstCustom& inner) {
        if (inner.Depth() > CInstCustom::kDeepestNesting)
            throw Refusal("Modules can't lie any deeper within each other.");
    });
    module.SetLabel(module.GetName());

    BringTo(kInnerCorner, insts);
    Bridge(module, crossings, BoundsOfPositions(insts).y - bounds.y);
    return module;
}
