#include "editor/undo/snapshot.h"

#include "model/module/ports.h"
#include "model/synth.h"
#include "model/wireless/matching.h"
#include "model/wiring/link.h"
#include "model/wiring/muting.h"

#include <unordered_set>

namespace {

bool CarriesValue(const CInstOutput& output)
{
    using enum ConnectorType;
    return output.IsControl() || output.GetType() == String || output.GetType() == Colour ||
           output.GetType() == FloatArray || output.GetType() == IntArray || output.GetType() == StringArray;
}

/// That a module has moved for its open properties is no edit.
Point GetHome(CInst& inst)
{
    CInstCustom* module = inst.AsModule();
    return module ? module->Panels().GetHome() : inst.GetPos();
}

void SetHome(CInst& inst, Point at)
{
    CInstCustom* module = inst.AsModule();
    module ? module->Panels().SetHome(at) : inst.SetPos(at);
}

void ReadRecord(CInst& inst, const InstContent& content)
{
    try {
        ArchiveReader record(content.record, &content.context);
        inst.LoadExtra(record, GetSchematicVersion());
    } catch (const ArchiveError&) { // too large to be written, it stays as it is
    }
}

class Restoration {
public:
    Restoration(CInstCustom& outermost, const Snapshot& goal, Reach reach) : m_synth(outermost.GetSynth()), m_goal(goal)
    {
        List(outermost, goal.at(&outermost), reach);
    }

    /// Whether components go from one module into another. Their links are then made anew, and carry the same.
    bool IsRewiring() const { return m_isRewiring; }

    void RestoreBodies() const
    {
        for (const auto& [module, state] : m_modules | std::views::reverse)
            RestoreChildren(*module, state->children);
        for (const auto& [inst, state] : m_insts)
            if (GetHome(*inst) != state->pos)
                SetHome(*inst, state->pos);
    }

    void SettleContents() const
    {
        const Muting muting(Muting::kRecorded); // what is worked out from a value must follow it back
        if (RestoreContents())                  // a record that is read anew takes its wireless links away
            RelinkAllWireless(m_synth);
    }

    void RestoreLinks() const
    {
        std::vector<WeakRef<CLink>> changed;
        for (const auto& [module, state] : m_modules)
            RestoreLinks(*module, state->links, changed);
        CLink::NotifyEndsOf(changed);
        for (const auto& [inst, state] : m_insts) // a link may have named one
            inst->SetLabel(state->label);
    }

    void RestoreTypes() const
    {
        for (const auto& [inst, state] : m_insts) {
            const auto& types = state->types;
            const int inputs = inst->InputCount();
            // A new type triggers what is linked. That may lead back here, and change which connectors there are.
            const auto areAllThere = [&] {
                return inst->InputCount() == inputs && std::ssize(types) == inputs + inst->OutputCount();
            };
            for (int i = 0; i < std::ssize(types) && areAllThere(); ++i)
                i < inputs ? inst->In(i).SetType(types[i]) : inst->Out(i - inputs).SetType(types[i]);
        }
    }

private:
    /// Answers whether any differed.
    bool RestoreContents() const
    {
        bool any = false;
        InstContent now;
        const auto holds = [&](CInst& inst, const InstContent& content) { return now.Read(inst), now == content; };
        for (const auto& [inst, state] : m_insts) {
            if (holds(*inst, state->content))
                continue;
            any = true;
            if (inst->PropGetValues() != state->values)
                inst->PropSetValues(state->values);
            if (holds(*inst, state->content))
                continue;
            ReadRecord(*inst, state->content);
            if (!inst->AsModule() && !dynamic_cast<CInstPort*>(inst))
                SendValues(*inst);
        }
        for (const auto& [module, state] : m_modules)
            if (any)
                module->RecalcSize();
        return any;
    }

    void List(CInstCustom& module, const InstState& state, Reach reach)
    {
        for (CInst* child : state.children) {
            const auto found = m_goal.find(child);
            if (found == m_goal.end() || !found->second.inst)
                continue;
            m_isRewiring |= child->GetParent() != &module;
            m_present.insert(child);
            if (CInstCustom* inner = child->AsModule(); inner && reach == Reach::Everything)
                List(*inner, found->second, reach);
            else
                m_insts.emplace_back(child, &found->second);
        }
        m_insts.emplace_back(&module, &state);
        m_modules.emplace_back(&module, &state);
    }

    void RestoreChildren(CInstCustom& module, InstList children) const
    {
        std::erase_if(children, [&](CInst* child) { return !m_present.contains(child); });
        InstList inAnother; // they play on, so they come over before it may leave
        std::ranges::copy_if(children, std::back_inserter(inAnother),
                             [&](CInst* child) { return child->GetParent() != &module; });
        if (!inAnother.empty())
            module.Contents().Adopt(inAnother);
        for (int index = module.Insts().size(); index-- > 0;)
            if (CInst& child = *module.Insts()[index]; !m_present.contains(&child))
                module.Contents().RemoveInst(child);
        for (int index = 0; CInst * child : children)
            module.Contents().RestoreInst(*child, index++);
    }

    static void SendValues(CInst& inst)
    {
        for (int out = 0; out < inst.OutputCount(); ++out)
            if (CarriesValue(inst.Out(out)))
                inst.Out(out).SendTrigger(inst.NewTriggerId());
    }

    CLink* AddLink(CInstCustom& module, const LinkState& link) const
    {
        const auto [from, out] = link.start;
        const auto [to, in] = link.end;
        if (!m_present.contains(from) || !m_present.contains(to))
            return nullptr;
        constexpr int kOutside = LinkState::End::kOutside;
        CInstOutput* start = out == kOutside ? &static_cast<CInstAllOut*>(from)->Outside() : from->GetOutput(out);
        CInstInput* end = in == kOutside ? &static_cast<CInstAllIn*>(to)->Outside() : to->GetInput(in);
        return start && end ? module.Contents().AddLink(*start, *end) : nullptr;
    }

    void RestoreLinks(CInstCustom& module, const std::vector<LinkState>& goal,
                      std::vector<WeakRef<CLink>>& changed) const
    {
        const LinkList present = module.Contents().Links();
        if (std::ranges::equal(present, goal, {}, [](const CLink* link) { return LinkState::Of(*link); }))
            return;

        std::vector<WeakRef<CLink>> links(goal.size()), surplus;
        for (CLink* link : present) {
            const LinkState state = LinkState::Of(*link);
            size_t index = 0;
            while (index < goal.size() && (links[index] || !goal[index].JoinsTheSameAs(state)))
                ++index;
            (index < goal.size() ? links[index] : surplus.emplace_back()) = link;
        }
        const std::vector known = links;
        for (size_t index = 0; index < goal.size(); ++index)
            if (!known[index]) // these come first: without a link, a connector may go
                links[index] = AddLink(module, goal[index]);
        for (const auto& link : surplus)
            if (link)
                module.Contents().DeleteLink(*link.Get());

        LinkList listed;
        for (size_t index = 0; index < goal.size(); ++index) {
            const LinkState& state = goal[index];
            CLink* link = links[index] && links[index]->IsAttached() ? links[index].Get() : nullptr;
            const bool stays = link && known[index] && link->GetOrders() == state.orders;
            if (!link && !(link = AddLink(module, state)))
                continue;
            link->Arrange(state.orders, state.bends);
            listed.push_back(link);
            if (!stays)
                changed.emplace_back(link);
        }
        module.Contents().ListLast(listed);
    }

    CSynth& m_synth;
    const Snapshot& m_goal;
    std::vector<std::pair<CInst*, const InstState*>> m_insts;         ///< modules behind what they hold
    std::vector<std::pair<CInstCustom*, const InstState*>> m_modules; ///< those of them whose children are listed, too
    std::unordered_set<const CInst*> m_present;
    bool m_isRewiring = false;
};

} // namespace

void InstContent::Read(CInst& inst)
{
    record.clear();
    numbers.clear();
    context.pictures.Clear();
    context.attachments.clear();
    try {
        ArchiveWriter archive(&context, &numbers);
        inst.SaveExtra(archive);
        record = archive.Written();
    } catch (const ArchiveError&) { // saving will say so
    }
}

LinkState LinkState::Of(const CLink& link)
{
    const auto endOf = [](const Connector& connector, auto ports) {
        const CInstCustom* module = connector.GetOwner().AsModule();
        return module ? End{(module->*ports)()[connector.GetIndex()], End::kOutside}
                      : End{&connector.GetOwner(), connector.GetIndex()};
    };
    return {endOf(link.Start(), &CInstCustom::OutPorts), endOf(link.End(), &CInstCustom::InPorts), link.GetOrders(),
            link.BendPoints().All()};
}

void InstState::Read(CInst& component, const InstState* known)
{
    inst = &component;
    pos = GetHome(component);
    label = component.GetLabel();
    content.Read(component);
    values = known && known->content == content ? known->values : component.PropGetValues();
    types.clear();
    children.clear();
    links.clear();
    if (CInstCustom* module = component.AsModule()) { // its ports have its types
        for (const auto& child : module->Insts())
            children.push_back(child.get());
        for (const CLink* link : module->Contents().Links())
            links.push_back(LinkState::Of(*link));
        return;
    }
    for (const auto& input : component.Inputs())
        types.push_back(input->GetType());
    for (const auto& output : component.Outputs())
        types.push_back(output->GetType());
}

StateChanges ChangesSince(const Snapshot& then, CInstCustom& module, Reach reach)
{
    StateChanges changes{.reach = reach};
    InstState now;
    size_t stayed = 0;
    const auto compare = [&](CInst& inst) {
        const auto found = then.find(&inst);
        const InstState* known = found != then.end() && found->second.inst ? &found->second : nullptr;
        now.Read(inst, known);
        stayed += known != nullptr;
        if (known && !known->ForEachDifference(now, [](auto) {}))
            return;
        if (known)
            changes.before.insert(*found);
        changes.after.emplace(&inst, now);
    };
    const auto compareChildren = [&](CInstCustom& parent) {
        for (const auto& inst : parent.Insts())
            compare(*inst);
    };
    compare(module);
    if (reach == Reach::Children) {
        compareChildren(module);
        return changes;
    }
    module.ForEachModule(compareChildren);
    if (stayed < then.size())
        for (const auto& entry : then)
            if (entry.second.inst && !entry.second.inst->IsLive())
                changes.before.insert(entry);
    return changes;
}

void BringUpToDate(Snapshot& snapshot, CInstCustom& module, Reach reach)
{
    for (auto& [inst, state] : ChangesSince(snapshot, module, reach).after)
        snapshot.insert_or_assign(inst, std::move(state));
    if (reach == Reach::Everything && std::ssize(snapshot) > module.CountComponents())
        std::erase_if(snapshot, [](const auto& entry) { return !entry.second.inst || !entry.second.inst->IsLive(); });
}

void Restore(CInstCustom& module, const Snapshot& goal, const Aftermath& aftermath, Reach reach)
{
    const Journey::Cause cause;           // what it announces is over once the values are back
    const Muting muting(Muting::kEvents); // a link that comes back is no event
    const Restoration restoration(module, goal, reach);
    const auto rewiring = module.GetSynth().Rewiring(restoration.IsRewiring());
    {
        const auto loading = module.GetSynth().Loading(); // a component whose record holds its value keeps that
        restoration.RestoreBodies();
        restoration.SettleContents();
        restoration.RestoreLinks();
        aftermath.wireUp();
        restoration.SettleContents();
        module.GetSynth().RunAfterLoadQueue();
    }
    restoration.RestoreTypes();
    const Muting refreshing(Muting::kRecorded); // the listings that a compile sends overwrite nothing that is back
    aftermath.compile();
    restoration.SettleContents();
}
