#include "monkey.h"

#include "editing_fixture.h"
#include "editor/editing/clipping.h"
#include "model/module/ports.h"
#include "model/wiring/can_link.h"
#include "model/wiring/stream_types.h"

namespace {

using Type = ConnectorType;

constexpr int kCrowd = 70;
constexpr Type kTypes[] = {Type::Template, Type::Float, Type::Stream, Type::Mono, Type::Midi, Type::View};
constexpr const char* kLabels[] = {"", "a", "b", "a\\ncaption"};
constexpr const char* kNumbers[] = {"0", "1", "2", "3", "-1", "0.5", "-0.25", "16", "100", "1000"};
constexpr const char* kPrograms[] = {"streamin a; streamout b; b = a * 0.5;", "streamout b; b = 0.25;",
                                     "streamin c; streamin a; streamout b; b = a + c;"};

/// Takes each module for one that joins whatever it is linked to.
bool LeadsTo(const CInst& from, const CInst& to)
{
    std::vector<const CInst*> reached{&from};
    const auto reach = [&](const CInst* inst) {
        if (std::ranges::count(reached, inst) == 0)
            reached.push_back(inst);
    };
    for (size_t i = 0; i < reached.size(); ++i) {
        if (dynamic_cast<const CInstAllOut*>(reached[i]))
            reach(reached[i]->GetParent());
        for (const auto& output : reached[i]->Outputs()) {
            for (const CLink* link : output->Links()) {
                CInst& next = link->End().GetOwner();
                reach(&next);
                if (const CInstCustom* module = next.AsModule())
                    reach(module->InPorts()[link->End().GetIndex()]);
            }
        }
    }
    return std::ranges::count(reached, &to) > 0;
}

} // namespace

Monkey::Monkey(CSchematicModifier& edit, std::span<const Kind> kinds, Manner manner, unsigned seed, CInstCustom* cage)
    : Dice(seed), m_edit(edit), m_kinds(kinds), m_manner(manner), m_cage(cage ? *cage : edit.GetSynth().Root())
{
}

void Monkey::Act()
{
    std::vector<CInstCustom*> modules;
    m_cage.ForEachModule([&](CInstCustom& module) { modules.push_back(&module); });
    CInstCustom& module = *Any(modules);
    m_edit.GetSynth().SetCurrentModule(module);
    const InstList insts = Pointers(module.Insts());
    const LinkList links = module.Contents().Links();
    const bool isCrowded = m_edit.GetSynth().Root().CountComponents() > kCrowd;
    if (insts.size() < 3 && !isCrowded)
        return Place(module);
    if (insts.empty())
        return;

    CInst& inst = *Any(insts);
    InstList some = {&inst};
    std::ranges::copy_if(insts, std::back_inserter(some), [&](CInst* each) { return each != &inst && Below(4) == 0; });
    switch (isCrowded && Below(2) ? 0 : Below(22)) {
    case 0: return m_edit.Delete({isCrowded ? some : InstList{&inst}});
    case 1: return m_edit.Move(some, {Below(21) - 10, Below(21) - 10});
    case 2: return inst.IsSizeable() ? m_edit.Resize(inst, {4 + Below(20), 3 + Below(12)}) : void();
    case 3: return void(m_edit.MakeModule(some));
    case 4: return void(m_edit.Paste(*Any(modules), MakeClipping(some), Spot()));
    case 5: return void(m_edit.PasteSynchronised(*Any(modules), some, Spot()));
    case 6: return m_edit.SetLabelText(inst, Any(kLabels));
    case 7: return m_edit.ChooseType(inst, Any(kTypes));
    case 8:
        for (CInst* each : some)
            if (!each->PropGetValues().empty())
                return TypeInto(m_edit, *each, TextFor(*each));
        return;
    case 9: return links.empty() ? void() : m_edit.Delete({{}, {Any(links)}});
    case 10: return links.empty() ? void() : m_edit.Bend(*Any(links), {Spot(), Spot()});
    case 11: return links.empty() ? void() : m_edit.SetOrder(*Any(links), Below(2));
    case 12:
        if (CLink* link = links.empty() ? nullptr : Any(links);
            link && inst.InputCount() > 0 && Dares(link->Start(), inst))
            m_edit.Replug(*link, *Any(inst.Inputs()));
        return;
    case 13:
        return m_edit.EditWithCopies("Panel", module,
                                     [](CInst& each) { each.AsModule()->Panels().ToggleWiring(PanelKind::Front); });
    case 14: return void(Below(3) ? m_edit.Undo() : m_edit.Redo());
    case 15:
    case 16: return Place(module);
    default: return Link(module);
    }
}

void Monkey::Place(CInstCustom& module)
{
    m_edit.Place(module, Any(m_kinds), Spot());
}

void Monkey::Link(CInstCustom& module)
{
    CInst& source = *Any(module.Insts());
    for (int tries = 0; tries < 10 && source.OutputCount() > 0; ++tries) {
        CInstOutput& start = *Any(source.Outputs());
        if (CInst& sink = *Any(module.Insts()); sink.InputCount() > 0)
            if (CInstInput& end = *Any(sink.Inputs()); WhyNotLink(start, end).empty() && Dares(start, sink))
                return m_edit.Link(start, end);
    }
}

std::string Monkey::TextFor(const CInst& inst)
{
    // Each number is a new one, so that a test notices when an undo brings back another.
    const std::string number = m_manner == kOrderly ? std::to_string(++m_typed) + ".0123456789" : Any(kNumbers);
    if (inst.GetKind() == Kind::Code)
        return Any(kPrograms) + ("// " + number);
    return inst.GetKind() == Kind::String && Below(2) ? "a,b," + number : number;
}

bool Monkey::Dares(const CInstOutput& start, CInst& sink) const
{
    CInst& source = start.GetOwner();
    const bool isPort = source.AsModule() || dynamic_cast<CInstPort*>(&source);
    const bool isStream = IsStream(start.GetType()) && !isPort; // a port may carry text later
    const auto closesLoop = [&](const Twin& in) { return LeadsTo(in(sink), in(source)); };
    return m_manner == kReckless || isStream || std::ranges::none_of(FindTwins(*sink.GetParent()), closesLoop);
}
