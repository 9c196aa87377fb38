#include "catalogue/kinds.h"
#include "support/copies.h"
#include "support/undo_point.h"
#include "wiring_fixture.h"

#include "model/module/ports.h"
#include "platform/files/archive.h"

#include <random>

namespace {

class Modules : public WiringFixture {
protected:
    static CInstCustom& AddModule(CInstCustom& parent) { return *parent.AddInst(Kind::Module, {})->AsModule(); }

    /// A module that hands its one input to its one output.
    static CInstCustom& AddPipe(CInstCustom& parent, int depth = 1)
    {
        CInstCustom& module = AddModule(parent);
        CInst &in = *module.AddInst(Kind::ModuleInput, {}), &out = *module.AddInst(Kind::ModuleOutput, {});
        if (depth == 1) {
            Link(in, out);
        } else {
            CInstCustom& inner = AddPipe(module, depth - 1);
            Link(in, inner);
            Link(inner, out);
        }
        return module;
    }

    static Bytes RecordOf(CInst& inst)
    {
        ArchiveWriter archive;
        inst.SaveBin(archive);
        return archive.Written();
    }
};

} // namespace

TEST_F(Modules, ValuesAndTriggersCrossThreeBoundaries)
{
    Probe &source = Source(Int), &sink = Sink(String);
    CInstCustom& pipe = AddPipe(root, 3);
    Link(source, pipe);
    Link(pipe, sink);

    source.integer = 42;
    std::string received;
    sink.onTrigger = [&](int id) { received = sink.In(0).GetString(id); };
    source.Out(0).SendTrigger(NewId());
    EXPECT_EQ(received, "42");
}

TEST_F(Modules, ConnectorsFollowTheirPortsAndKeepTheirLinks)
{
    CInstCustom& module = AddModule(root);
    CInst& text = *module.AddInst(Kind::StringInPort, {5, 8});
    CInst& number = *module.AddInst(Kind::FloatInPort, {3, 2});
    ASSERT_EQ(module.In(0).GetType(), Float);
    EXPECT_EQ(module.In(1).GetPinOffset(), (Point{-1, 4}));
    EXPECT_EQ(module.GetBody().height, 6);

    Probe& source = Source(Float);
    source.number = 0.5f;
    Link(source, module, 0);
    text.SetPos({2, 2});
    EXPECT_TRUE(module.In(1).IsLinked());
    EXPECT_EQ(number.Out(0).GetFloat(NewId()), 0.5f);

    const UndoPoint whole(synth);
    module.Contents().RemoveInst(number);
    EXPECT_EQ(module.InputCount(), 1);
    EXPECT_FALSE(source.Out(0).IsLinked());
    whole.Return();
    EXPECT_EQ(number.Out(0).GetFloat(NewId()), 0.5f);

    module.AddInst(Kind::FloatInPort, {5, 8});
    whole.Return();
    EXPECT_EQ(module.GetBody().height, 6);
}

TEST_F(Modules, APortTakesTheTypeOfItsLinksUnlessOneWasChosen)
{
    CInstCustom& module = AddModule(root);
    CInst& port = *module.AddInst(Kind::ModuleInput, {});
    Probe& inner = Probe::AddTo(module, {String}, {});

    CLink& inside = Link(port, inner);
    CLink& outside = Link(Source(Float), module);
    EXPECT_EQ(module.In(0).GetType(), Float);
    inside.Disconnect();
    EXPECT_EQ(module.In(0).GetType(), Float);
    outside.Disconnect();
    EXPECT_EQ(module.In(0).GetType(), Template);

    port.SetOutputType(0, Int);
    Link(port, inner).Disconnect();
    EXPECT_EQ(module.In(0).GetType(), Int);
}

TEST_F(Modules, TheOutermostInputBringsMidiToWhoeverTakesIt)
{
    for (const auto& types : {std::pair(Midi, Float), std::pair(Float, Midi)}) {
        CInst& port = *root.AddInst(Kind::ModuleInput, {});
        Link(port, Sink(types.first));
        Link(port, Sink(types.second));
        EXPECT_EQ(port.Out(0).GetType(), Midi);
    }
}

TEST_F(Modules, StreamsFollowTheirConsumerThroughPortsAndOpenAgain)
{
    CInstCustom &first = AddPipe(root), &second = AddPipe(root);
    for (CInstCustom* pipe : {&first, &second}) {
        const ConnectorType open = pipe == &first ? StreamBoolean : Stream;
        pipe->InPorts()[0]->SetOutputType(0, open);
        pipe->OutPorts()[0]->SetInputType(0, open);
    }
    Link(first, second);

    for (const auto& [wanted, boolean] : {std::pair{Poly, PolyBoolean}, {Mono, MonoBoolean}}) {
        Probe& consumer = Sink(wanted);
        consumer.demands = wanted;
        Link(second, consumer);
        EXPECT_EQ(second.In(0).GetType(), wanted);
        EXPECT_EQ(first.In(0).GetType(), boolean);

        root.Contents().DeleteInst(consumer);
        EXPECT_EQ(second.In(0).GetType(), Stream);
        EXPECT_EQ(first.In(0).GetType(), StreamBoolean);
    }
}

TEST_F(Modules, APortThatWasMadePolyTellsItsSources)
{
    CInstCustom &open = AddPipe(root), &fixed = AddPipe(root);
    open.OutPorts()[0]->SetInputType(0, Stream);
    fixed.InPorts()[0]->SetOutputType(0, Poly);
    Link(open, fixed);
    EXPECT_EQ(open.Out(0).GetType(), Poly);
}

TEST_F(Modules, UndoingRemovalsGivesBackTheSameRecord)
{
    std::mt19937 random(1);
    for (int i = 0; i < 6; ++i) {
        CInstCustom& module = AddModule(root);
        for (const Kind kind : {Kind::FloatInPort, Kind::FloatInPort, Kind::FloatOutPort})
            module.AddInst(kind, {0, static_cast<int>(random() % 3)});
    }
    const auto anyOf = [&](CInstCustom& module) -> CInst& { return *module.Insts()[random() % module.Insts().size()]; };
    for (int i = 0; i < 40; ++i)
        Link(anyOf(root), anyOf(root), random() % 2).BendPoints().Add({i, i});
    const Bytes before = RecordOf(root);
    const UndoPoint whole(synth);

    for (int round = 0; round < 50; ++round) {
        for (int step = 0; step < 3; ++step) {
            CInst& module = anyOf(root);
            CInst& removed = random() % 2 ? module : anyOf(*module.AsModule());
            removed.GetParent()->Contents().RemoveInst(removed);
        }
        ASSERT_NE(RecordOf(root), before);
        whole.Return();
        ASSERT_EQ(RecordOf(root), before) << round;
    }
}

TEST_F(Modules, AnEventSurvivesTheDeletionOfWhatItRunsThrough)
{
    enum Victim { kReceiver, kSource, kPipe, kPort, kLink, kNextReceiver };
    for (const Victim victim : {kReceiver, kSource, kPipe, kPort, kLink, kNextReceiver}) {
        Probe &source = Source(Float), &receiver = Sink(Float), &next = Sink(Float);
        CInstCustom& pipe = AddPipe(root, 2);
        Link(source, pipe);
        CLink& link = Link(pipe, receiver);
        Link(pipe, next);

        const InstList insts{&receiver, &source, &pipe, pipe.OutPorts()[0], nullptr, &next};
        receiver.onTrigger = [&](int) {
            if (CInst* inst = insts[victim])
                inst->GetParent()->Contents().DeleteInst(*inst);
            else
                root.Contents().DeleteLink(link);
        };
        bool nextHeard = false;
        next.onTrigger = [&](int) { nextHeard = true; };
        source.Out(0).SendTrigger(NewId());
        EXPECT_EQ(nextHeard, victim == kReceiver || victim == kSource || victim == kLink) << victim;
    }
}

TEST_F(Modules, AComponentMayGoWithTheTriggerThatANewLinkBrings)
{
    Probe& receiver = Sink(Float);
    receiver.onTrigger = [&](int) { root.Contents().DeleteInst(receiver); };
    EXPECT_FALSE(Link(Source(Float), receiver).IsAttached());
}

TEST_F(Modules, ACloneHasTheSameInsidesInTheSameLinkOrder)
{
    CInstCustom& module = AddPipe(root, 2);
    module.SetLabel("abc");
    module.Flags().locked = true;
    CInst& out = *module.OutPorts()[0];
    Link(*module.InPorts()[0], out);
    out.In(0).MoveLink(1, 0);

    CInst* copy = &PastedCopy(module);
    copy->SetPos(module.GetPos());
    EXPECT_EQ(copy->GetIndexInParent(), 1);
    EXPECT_EQ(RecordOf(*copy), RecordOf(module));
}

TEST_F(Modules, RefuseWhatTheirRecordCouldNotHold)
{
    CInstCustom* deepest = &root;
    while (CInst* inner = deepest->AddInst(Kind::Module, {}))
        deepest = inner->AsModule();
    EXPECT_EQ(root.CountComponents(), CInstCustom::kDeepestNesting + 1);

    while (root.AddInst(Kind::ModuleInput, {})) {
    }
    EXPECT_EQ(root.Insts().size(), 255u);
}

TEST_F(Modules, CountTheirSynchronisedCopies)
{
    CInstCustom &first = AddModule(root), &second = AddModule(root), &third = AddModule(AddModule(root));
    const int id = synth.NewInstanceId();
    first.SetSyncId(id);
    EXPECT_FALSE(first.IsSynced());
    second.SetSyncId(id);
    third.SetSyncId(id);
    EXPECT_EQ(first.GetSyncCount(), 3);
    first.Flags().syncSuspended = true;
    EXPECT_EQ(first.GetSyncCount(), 1);

    third.SetSyncId(id + 1); // as a file may bring it
    EXPECT_EQ(synth.NewInstanceId(), id + 2);
}

TEST_F(Modules, TheirPresetManagerIsTheirLastOrTheFirstWithin)
{
    const CInst* inner = AddModule(root).AddInst(Kind::PresetManager, {});
    EXPECT_EQ(root.GetPresetComponent(), inner);
    const CInst* first = root.AddInst(Kind::PresetManager, {});
    CInst& second = *root.AddInst(Kind::PresetManager, {});
    EXPECT_EQ(root.GetPresetComponent(), &second);
    root.Contents().RemoveInst(second);
    EXPECT_EQ(root.GetPresetComponent(), first);
}
