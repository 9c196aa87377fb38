// How open streams follow their consumers through components, ports and wireless links.

#include "catalogue/kinds.h"
#include "support/copies.h"
#include "support/undo_point.h"
#include "wiring_fixture.h"

#include "model/file/module_file.h"
#include "model/module/ports.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "platform/text/text.h"

#include <random>
#include <set>

namespace {

using Type = ConnectorType;

/// Walks upstream from every Poly to Mono, and names the first component that isn't Poly.
class Inspector {
public:
    explicit Inspector(CSynth& synth)
    {
        synth.Root().ForEachModule([&](CInstCustom& module) {
            for (const auto& inst : module.Insts())
                if (inst->GetKind() == Kind::PolyToMono)
                    Visit(inst->In(0));
        });
    }

    std::string complaint;

private:
    void Visit(CInstInput& input)
    {
        if (input.GetType() == Type::Template || !m_seen.insert(&input).second || !Check(input))
            return;
        for (CLink* link : input.Links())
            Visit(link->Start());
    }

    void Visit(CInstOutput& output)
    {
        if (output.GetType() == Type::Template || !Check(output))
            return;
        CInst& owner = output.GetOwner();
        if (CInstCustom* module = owner.AsModule())
            Visit(module->OutPorts()[output.GetIndex()]->In(0));
        else if (auto* port = dynamic_cast<CInstAllIn*>(&owner))
            Visit(port->Outside());
        else if (auto* receiver = dynamic_cast<CInstWirelessIn*>(&owner))
            std::ranges::for_each(receiver->Sources(), [&](CInst* sender) { Visit(sender->In(0)); });
        else
            std::ranges::for_each(owner.Inputs(), [&](const auto& input) { Visit(*input); });
    }

    bool Check(const Connector& connector)
    {
        if (connector.GetType() != Type::Poly && complaint.empty())
            complaint = connector.GetOwner().GetName() + " is " + std::string(GetConnTypeName(connector.GetType()));
        return complaint.empty();
    }

    std::set<CInstInput*> m_seen;
};

/// Three modules within each other, and an editor without a plan.
class RandomEdits {
public:
    explicit RandomEdits(int seed) : m_random(seed)
    {
        m_modules.push_back(&synth.Root());
        while (m_modules.size() < 3)
            m_modules.push_back(m_modules.back()->AddInst(Kind::Module, {})->AsModule());
        for (CInstCustom* module : m_modules) {
            for (const Kind kind : {Kind::StreamAdd, Kind::StreamAdd, Kind::StreamAdd, Kind::PolyToMono,
                                    Kind::ModuleInput, Kind::ModuleOutput})
                module->AddInst(kind, {});
            module->AddInst(Kind::WirelessOutput, {})->SetInputType(0, Type::Stream);
            module->AddInst(Kind::WirelessInput, {})->SetOutputType(0, Type::Stream);
        }
        RelinkAllWireless(synth);
    }

    void Step()
    {
        CInstCustom& module = *AnyOf(m_modules);
        const int choice = m_random() % 10;
        if (choice < 2 && !m_undo.empty()) {
            m_undo.back().Return();
            m_undo.pop_back();
            log += "undo\n";
            return;
        }
        if (!module.IsLive() || module.Insts().empty())
            return;
        m_undo.emplace_back(synth);
        if (choice < 4 && !module.Contents().Links().empty()) {
            CLink* link = AnyOf(module.Contents().Links());
            log += "unlink " + Name(link->Start().GetOwner()) + " > " + Name(link->End().GetOwner()) + "\n";
            link->Disconnect();
        } else if (choice == 4) {
            CInst* inst = AnyOf(module.Insts()).get();
            log += "remove " + Name(*inst) + "\n";
            module.Contents().RemoveInst(*inst);
        } else {
            CInst &from = *AnyOf(module.Insts()), &to = *AnyOf(module.Insts());
            if (from.OutputCount() == 0 || to.InputCount() == 0 || from.GetKind() == Kind::PolyToMono)
                return;
            log += "link " + Name(from) + " > " + Name(to) + "\n";
            module.Connect(from.Out(0), *AnyOf(to.Inputs()));
        }
    }

    CSynth synth{GetComponentFactory()};
    std::string log;

private:
    std::string Name(const CInst& inst) const
    {
        const int depth = std::ranges::find(m_modules, inst.GetParent()) - m_modules.begin();
        return Format("%s %d.%d", inst.GetName().c_str(), depth, inst.GetIndexInParent());
    }

    template <class T>
    const T& AnyOf(const std::vector<T>& all)
    {
        return all[m_random() % all.size()];
    }

    std::mt19937 m_random;
    std::vector<CInstCustom*> m_modules;
    std::vector<UndoPoint> m_undo;
};

class StreamTypes : public WiringFixture {};

} // namespace

TEST_F(StreamTypes, WhatReachesAPolyToMonoIsPolyAfterAnyEditUndoOrLoad)
{
    const ScopedValue unhurried(Journey::timeForLoops, std::chrono::minutes(1));
    for (int seed = 0; seed < 100; ++seed) {
        RandomEdits edits(seed);
        for (int step = 0; step < 100; ++step) {
            edits.Step();
            ASSERT_EQ(Inspector(edits.synth).complaint, "") << edits.log;
        }
        const auto loaded = LoadModuleFile(SaveModuleFile(edits.synth.Root(), {}), synth.Factory()).synth;
        ASSERT_EQ(Inspector(*loaded).complaint, "") << edits.log << "load";
    }
}

TEST_F(StreamTypes, AConsumerBehindManyDiamondsSpeaksOnce)
{
    CInst* const first = root.AddInst(Kind::StreamAdd, {});
    CInst* last = first;
    for (int diamond = 0; diamond < 12; ++diamond) {
        CInst& next = *root.AddInst(Kind::StreamAdd, {});
        Link(*last, next, 0);
        Link(*last, next, 1);
        last = &next;
    }
    Link(*last, *root.AddInst(Kind::MonoToFloat, {}));

    const int before = NewId(); // each request takes one, and they are even
    Link(*root.AddInst(Kind::StreamAdd, {}), *first);
    EXPECT_LT((NewId() - before) / 2, 20);
}

TEST_F(StreamTypes, ACopyOfAModuleIsOpenAgain)
{
    CInstCustom& module = *root.AddInst(Kind::Module, {})->AsModule();
    CInst& adder = *module.AddInst(Kind::StreamAdd, {});
    Link(*module.AddInst(Kind::ModuleInput, {}), adder);
    Link(adder, *module.AddInst(Kind::ModuleOutput, {}));
    Link(module, *root.AddInst(Kind::PolyToMono, {}));

    const CInst& copy = PastedCopy(module);
    EXPECT_EQ(module.In(0).GetType(), Poly);
    EXPECT_EQ(copy.In(0).GetType(), Stream);
    EXPECT_EQ(copy.Out(0).GetType(), Stream);
}

TEST_F(StreamTypes, BothEndsOfAWirelessLinkOpenTogetherAndStillMatch)
{
    CInstCustom& module = *root.AddInst(Kind::Module, {})->AsModule();
    CInst &sender = *root.AddInst(Kind::WirelessOutput, {}), &receiver = *module.AddInst(Kind::WirelessInput, {});
    Link(*root.AddInst(Kind::StreamAdd, {}), sender);
    receiver.SetOutputType(0, Stream);
    RelinkAllWireless(synth);

    CInst& consumer = *module.AddInst(Kind::PolyToMono, {});
    CLink& link = Link(receiver, consumer);
    EXPECT_EQ(sender.In(0).GetType(), Poly);
    link.Disconnect();
    RelinkAllWireless(synth);
    Link(receiver, consumer);
    EXPECT_EQ(sender.In(0).GetFirstSourceType(), Poly);
}
