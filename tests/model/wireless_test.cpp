#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"

#include "model/messages/mouse_message.h"
#include "support/copies.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/stream_rig.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>
#include <random>

namespace {

using enum ConnectorType;
using testing::ElementsAre;
using Ins = CInstWirelessOut::Ins;

class Wireless : public SchematicTest {
protected:
    /// A probe that feeds a wireless output, and one that a wireless input feeds.
    Probe& Sender(const Recipe& module, ConnectorType type, const std::string& label = "A")
    {
        Probe& probe = Probe::AddTo(*module, {}, {type});
        Ingredient(probe) >> module.Add(Kind::WirelessOutput, {}, label);
        return probe;
    }
    Probe& Receiver(const Recipe& module, ConnectorType type, const std::string& label = "A")
    {
        Probe& probe = Probe::AddTo(*module, {type}, {});
        module.Add(Kind::WirelessInput, {}, label) >> Ingredient(probe);
        return probe;
    }

    static CInstWirelessOut& OutOf(const Probe& sender)
    {
        return dynamic_cast<CInstWirelessOut&>(sender.Out(0).Links()[0]->End().GetOwner());
    }
    static CInstWirelessIn& InOf(const Probe& receiver)
    {
        return dynamic_cast<CInstWirelessIn&>(receiver.In(0).Links()[0]->Start().GetOwner());
    }

    int NewId() { return synth.NewTriggerId(); }
};

/// The rule told the other way round, from an output downwards, as a check on the search that goes up from the inputs.
class Broadcast {
public:
    explicit Broadcast(const CInstWirelessOut& out) : m_out(out)
    {
        if (out.GetBase())
            for (const auto& child : out.GetBase()->Insts())
                if (child->AsModule() && child.get() != out.GetParent())
                    Enter(*child->AsModule());
    }

    Ins reached;

private:
    bool Matches(const CInst* inst, Kind kind) const
    {
        return inst && inst->GetKind() == kind &&
               static_cast<const CInstWireless*>(inst)->GetChannel() == m_out.GetChannel();
    }
    bool Holds(const CInstCustom* module, Kind kind) const
    {
        return module && std::ranges::any_of(module->Insts(), [&](auto& child) { return Matches(child.get(), kind); });
    }

    void Enter(const CInstCustom& module)
    {
        const auto sends = [&](auto& child) { return Holds(child->AsModule(), Kind::ModuleWirelessOutput); };
        CInst* automatic = module.Panels().WiringInst(WiringPart::WirelessIn);
        const bool hidden = Holds(&module, Kind::WirelessOutput) || Matches(automatic, Kind::WirelessInput);
        const bool onlySenders = std::ranges::any_of(module.Insts(), sends);

        if (Matches(automatic, Kind::WirelessInput))
            reached.push_back(static_cast<CInstWirelessIn*>(automatic));
        for (const auto& child : module.Insts()) {
            if (Matches(child.get(), Kind::WirelessInput))
                reached.push_back(static_cast<CInstWirelessIn*>(child.get()));
            else if (child->AsModule() && !hidden && (!onlySenders || sends(child)))
                Enter(*child->AsModule());
        }
    }

    const CInstWirelessOut& m_out;
};

void FillAtRandom(const Recipe& module, int depth, std::mt19937& random)
{
    constexpr Kind kKinds[] = {Kind::WirelessInput, Kind::WirelessInput, Kind::WirelessInput, Kind::WirelessOutput,
                               Kind::ModuleWirelessOutput};
    const WirelessChannel channels[] = {{View, ""}, {Float, ""}, {Float, "A"}, {Float, "a"}};
    if (random() % 4 == 0)
        module->Panels().EnableWiring(PanelKind::Front);
    for (int count = 3 + random() % 6; count > 0; --count) {
        const WirelessChannel& channel = channels[random() % std::size(channels)];
        if (depth > 0 && random() % 3 == 0)
            FillAtRandom(module.Module(), depth - 1, random);
        else
            module.Add(kKinds[random() % std::size(kKinds)], {}, channel.label).Typed(channel.type);
    }
}

/// Every wireless link, by the paths to its ends.
std::vector<std::pair<IndexPath, IndexPath>> Connections(CSynth& synth)
{
    const auto pathTo = [&](CInst* inst) { return CInstRef(inst).GetIndexPath(CInstRef(&synth.Root())); };
    std::vector<std::pair<IndexPath, IndexPath>> connections;
    for (CInstWirelessOut* out : WirelessOutputsOf(synth).Members())
        for (CInstWirelessIn* in : out->MatchedIns())
            connections.emplace_back(pathTo(out), pathTo(in));
    std::ranges::stable_sort(connections, {}, [](const auto& connection) { return connection.first; });
    return connections;
}

} // namespace

TEST_F(Wireless, ReachesTheSameChannelBelowAndNothingBeside)
{
    Probe& sender = Sender(root, Float);
    sender.number = 3;
    const Recipe child = root.Module();
    Probe& below = Receiver(child.Module(), Float);
    Probe* const others[] = {&Receiver(root, Float), &Receiver(child, Float, "a"), &Receiver(child, Int)};
    root.Finish();

    below.triggers = 0;
    sender.Out(0).SendTrigger(NewId());
    EXPECT_EQ(below.triggers, 1);
    EXPECT_EQ(below.In(0).GetFloat(NewId()), 3);
    for (const Probe* other : others)
        EXPECT_EQ(other->In(0).GetFloat(NewId()), 0);
}

TEST_F(Wireless, MatchesAsASearchFromEachOutputWouldAndAFileKeepsIt)
{
    size_t connections = 0;
    for (int seed = 0; seed < 40; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        CSynth synth(GetComponentFactory());
        FillAtRandom(Recipe(synth), 4, random);
        RelinkAllWireless(synth);

        for (CInstWirelessOut* out : WirelessOutputsOf(synth).Members()) {
            const Ins expected = Broadcast(*out).reached;
            connections += expected.size();
            if (out->GetChannel().type == View) // these line up by their order indexes
                EXPECT_THAT(out->MatchedIns(), testing::UnorderedElementsAreArray(expected));
            else
                EXPECT_EQ(out->MatchedIns(), expected);
            if (!out->IsModuleWireless()) {
                EXPECT_EQ(FindWirelessIns(*out->GetParent(), out->GetChannel()), expected);
            }
        }
        EXPECT_EQ(Connections(*LoadModuleFile(SaveModuleFile(synth.Root(), {}), synth.Factory()).synth),
                  Connections(synth));
    }
    EXPECT_GT(connections, 300u);
}

TEST_F(Wireless, SeveralSourcesAddAndJoinButABooleanTakesTheFirst)
{
    constexpr auto kArray = ConnectorType::FloatArray;
    for (const auto& [number, text] : {std::pair(0, "ab"), {1, "cd"}, {4, "ef"}}) {
        Sender(root, Float).number = number;
        Sender(root, String).text = text;
        Sender(root, Boolean).integer = number;
        Sender(root, kArray).floats = ::FloatArray(number, 1);
    }
    const Recipe child = root.Module();
    CInstInput &number = Receiver(child, Float).In(0), &text = Receiver(child, String).In(0);
    CInstInput &truth = Receiver(child, Boolean).In(0), &array = Receiver(child, kArray).In(0);
    root.Finish();

    EXPECT_EQ(number.GetFloat(NewId()), 5);
    EXPECT_EQ(text.GetString(NewId()), "abcdef");
    EXPECT_FALSE(truth.GetBoolean(NewId()));
    EXPECT_THAT(*array.GetFloatArray(NewId()), ElementsAre(2, 1, 1, 1));
}

TEST_F(Wireless, StreamsAreMixedInMachineCode)
{
    for (const char* level : {"0.25", "0.5"})
        AddText(root, 0, std::string("float level=") + level + "; movaps xmm0,level; movaps out0,xmm0;") >>
            root.WirelessOut(Mono, {}, "Bus");
    const Recipe child = root.Module();
    const Ingredient output = AddOwn<TestOutput>(child);
    child.WirelessIn(Mono, {}, "Bus") >> output;
    root.Finish();

    EXPECT_THAT(output.As<TestOutput>().Play(2), ElementsAre(0.75f, 0.75f));
}

TEST_F(Wireless, AnOpenStreamFollowsItsConsumerAcrossTheGap)
{
    const Ingredient source = root.Add(Kind::StreamAdd);
    source >> root.WirelessOut(Stream, {}, "A");
    const Recipe child = root.Module();
    const Ingredient in = child.WirelessIn(Stream, {}, "A");
    root.Finish();

    Probe& consumer = Probe::AddTo(*child, {Poly}, {});
    consumer.demands = Poly;
    in >> Ingredient(consumer);
    EXPECT_EQ(source->Out(0).GetType(), Poly);

    child->Contents().DeleteInst(consumer);
    EXPECT_EQ(in->Out(0).GetType(), Stream);
    EXPECT_EQ(source->Out(0).GetType(), Stream);
}

TEST_F(Wireless, ATypeThatCameWithALinkGoesWithItAndAChosenOneStays)
{
    Probe& sender = Sender(root, Area);
    CInstWirelessOut& out = OutOf(sender);
    EXPECT_EQ(out.GetChannel().type, Area);
    EXPECT_EQ(PastedCopy(out).In(0).GetType(), Template);
    root->Contents().RemoveInst(sender);
    EXPECT_EQ(out.GetChannel().type, Template);

    out.SetInputType(0, Int);
    EXPECT_EQ(PastedCopy(out).In(0).GetType(), Int);

    // Also that of a stream input which has a source.
    root.WirelessOut(Mono, {}, "B");
    const Ingredient in = root.Module().WirelessIn(Mono, {}, "B");
    root.Finish();
    EXPECT_EQ(in.Typed(Float)->Out(0).GetType(), Float);
}

TEST_F(Wireless, ASourceHasTheTypeThatWasChosenAtTheInputAlsoAfterOpening)
{
    root.Add(Kind::Sine) >> root.WirelessOut(Stream, {}, "A");
    root.Module().WirelessIn(Mono, {}, "A");
    root.Finish();
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::Sine)->Out(0).GetType(), Mono);
}

TEST_F(Wireless, APropertiesPanelNamesItsOutputUnlessTheLinkComesBackByUndo)
{
    const Ingredient out = root.Add(Kind::ModulePropertiesGui) >> root.Add(Kind::WirelessOutput);
    EXPECT_EQ(out.As<CInstWirelessOut>().GetChannel(), kPropertiesChannel);

    out->SetLabel("");
    const UndoPoint renamed(synth);
    root->Contents().DeleteLink(*out->In(0).Links().front());
    renamed.Return();
    EXPECT_TRUE(out->In(0).IsLinked());
    EXPECT_EQ(out->GetLabel(), "");
}

TEST_F(Wireless, ViewsKeepTheirOrderThroughRelinksUndoAndFiles)
{
    Probe& sender = Sender(root, View);
    const Recipe child = root.Module();
    std::string heard;
    std::vector<CInstWirelessIn*> ins;
    for (const char name : {'a', 'b', 'c'}) {
        Probe& receiver = Receiver(child, View);
        receiver.onMouse = [&heard, name](CMouseMsg&) { heard += name; };
        ins.push_back(&InOf(receiver));
    }
    const auto fromTheTop = [&] {
        CMouseMsg message;
        sender.Out(0).MouseEvent(NewId(), message);
        return std::exchange(heard, "");
    };
    root.Finish();
    EXPECT_EQ(fromTheTop(), "cba");

    CInstWirelessOut& out = OutOf(sender);
    out.SetInOrder(*ins[0], 1);
    RelinkAllWireless(synth);
    EXPECT_EQ(fromTheTop(), "cab");
    EXPECT_TRUE(out.IsFirstInOrder(*ins[1]) && out.IsLastInOrder(*ins[2]));

    const UndoPoint whole(synth);
    child->Contents().RemoveInst(*ins[0]);
    EXPECT_EQ(fromTheTop(), "cb");
    whole.Return();
    EXPECT_EQ(fromTheTop(), "cab");

    for (const CInstWirelessIn* in : ins) // probes have no record
        child->Contents().DeleteInst(in->Out(0).Links()[0]->End().GetOwner());
    root->Contents().DeleteInst(sender);
    EXPECT_EQ(Connections(*Reloaded()), Connections(synth));
}

TEST_F(Wireless, ADragOutlastsARelink)
{
    Probe& sender = Sender(root, View);
    Probe& receiver = Receiver(root.Module(), View);
    int moves = 0;
    receiver.onMouse = [&](CMouseMsg&) { ++moves; };
    root.Finish();

    receiver.In(0).SetMouseCapture(NewId());
    RelinkAllWireless(synth);
    CMouseMsg message{MouseCode::CapturedMove};
    sender.Out(0).MouseEvent(NewId(), message);
    EXPECT_EQ(moves, 1);
}

TEST_F(Wireless, ANewLabelFreesWhatTheOldOneHid)
{
    Sender(root, Float).number = 1;
    const Recipe child = root.Module();
    Probe& inner = Sender(child, Float);
    inner.number = 2;
    Probe& receiver = Receiver(child.Module(), Float);
    root.Finish();
    EXPECT_EQ(receiver.In(0).GetFloat(NewId()), 2);

    OutOf(inner).SetLabel("B");
    RelinkAllWireless(synth);
    EXPECT_EQ(receiver.In(0).GetFloat(NewId()), 1);
}

TEST_F(Wireless, ALoopThroughTheAirEnds)
{
    const Recipe child = root.Module();
    child.WirelessIn(Float, {}, "A") >> child.Output(Float);
    const Ingredient out = child >> root.WirelessOut(Float, {}, "A");
    root.Finish(); // which sends a trigger round
    EXPECT_EQ(out->In(0).GetFloat(NewId()), 0);
}

TEST_F(Wireless, AStoredPathThatLeadsAstrayIsReportedAndTheRuleTakesOver)
{
    root->SetLabel("Synth");
    const Ingredient out = root.WirelessOut(Float, {}, "A");
    const Recipe child = root.Module({}, "Voice");
    child.Add(Kind::Pointer);
    const Ingredient in = child.WirelessIn(Float, {}, "A");

    const std::pair<int, const char*> cases[] = {
        {0, "Error: loading wireless - found non wireless in - Type=121, Voice"},
        {2, "Error: loading wireless - could not find wireless input for Synth\\A"},
        {-1, "Error: loading wireless - could not find wireless input for Synth\\A"},
    };
    for (const auto& [index, message] : cases) {
        out.Record(Float, true, 1, 2, index, 1); // one path of two steps
        LinkAllWireless(synth);
        EXPECT_THAT(TakeMessages(), ElementsAre(message));
        EXPECT_THAT(out.As<CInstWirelessOut>().MatchedIns(), ElementsAre(&*in));
    }

    in->SetLabel("Another"); // a stored connection holds without the rule, and holds once
    out.Record(Float, true, 3, 2, 1, 1, 0, 2, 1, 1);
    LinkAllWireless(synth);
    EXPECT_THAT(out.As<CInstWirelessOut>().MatchedIns(), ElementsAre(&*in));
}

TEST_F(Wireless, SourcesKeepTheirOrderThroughUndo)
{
    Probe &first = Sender(root, String), &second = Sender(root, String);
    const Probe& receiver = Receiver(root.Module(), String);
    first.text = "1";
    second.text = "2";
    CInst& out = OutOf(first);
    const UndoPoint whole(synth);
    root->Contents().RemoveInst(out);
    whole.Return();
    EXPECT_EQ(receiver.In(0).GetString(NewId()), "12");
}
