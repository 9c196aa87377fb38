// The order in which links are made leaves no trace: neither in what is refused, nor in the types, nor in the sound.
#include "editing_fixture.h"

#include "catalogue/kinds.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/messages/midi_message.h"
#include "model/wiring/can_link.h"
#include "model/wiring/link.h"
#include "platform/text/text.h"

#include <map>
#include <random>
#include <set>

namespace {

/// Two modules, one within the other, and what a random order of steps makes of them.
class LinkOrders : public Editing {
protected:
    struct Step {
        int from, out, to, in; ///< without `from`, it names the component `to`
    };
    struct Outcome {
        std::string types;
        std::vector<float> sound;
    };

    void PlaceAll()
    {
        static constexpr Kind kOuter[] = {Kind::Int,
                                          Kind::MonoCounter,
                                          Kind::VoicesToPoly,
                                          Kind::Sine,
                                          Kind::Sine,
                                          Kind::Sine,
                                          Kind::StreamToDouble,
                                          Kind::StreamMultiply,
                                          Kind::BusCreate,
                                          Kind::WirelessOutput,
                                          Kind::ModuleInput,
                                          Kind::Module,
                                          Kind::BusExtract,
                                          Kind::Selector,
                                          Kind::StreamAdd,
                                          Kind::PolyToMono,
                                          Kind::DoubleStreamAdd,
                                          Kind::PolyToFrame,
                                          Kind::FrameToPoly,
                                          Kind::MonoToFloat,
                                          Kind::PolyToPolyInt,
                                          Kind::FloatAdd,
                                          Kind::StreamAdd,
                                          Kind::DoubleToStream,
                                          Kind::ModuleOutput,
                                          Kind::ModuleOutput};
        static constexpr Kind kInner[] = {Kind::ModuleInput,  Kind::ModuleInput, Kind::WirelessInput, Kind::Sine,
                                          Kind::StreamAdd,    Kind::Multiplexer, Kind::Delay,         Kind::FloatAdd,
                                          Kind::ModuleOutput, Kind::ModuleOutput};
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        m_all = {&Number("0.02"), &Number("0.3")};
        const auto place = [&](CInstCustom& module, Kind kind) {
            const int place = m_all.size();
            m_all.push_back(&edit->Place(module, kind, {place % 5 * 20, place * 4}));
        };
        for (const Kind kind : kOuter)
            place(Root(), kind);
        CInst& allocator = Place(Kind::MidiToVoices);
        edit->Link(Place(Kind::MidiInPort).Out(0), allocator.In(0));
        edit->Link(allocator.Out(0), Root().FindChildByKind(Kind::VoicesToPoly)->In(0));
        CInstCustom& inner = *Root().FindChildByKind(Kind::Module)->AsModule();
        for (const Kind kind : kInner)
            place(inner, kind);
        const std::map<Kind, std::pair<int, std::string>> fed = {{Kind::BusCreate, {0, "a,b"}},
                                                                 {Kind::BusExtract, {0, "a,b"}},
                                                                 {Kind::Sine, {0, "0.03"}},
                                                                 {Kind::Delay, {1, "3"}}};
        for (CInst* inst : m_all) {
            if (!fed.contains(inst->GetKind()))
                continue;
            const auto& [in, text] = fed.at(inst->GetKind());
            const bool isText = inst->In(in).GetType() == ConnectorType::String;
            CInst& source = edit->Place(*inst->GetParent(), isText ? Kind::String : Kind::Float, {10, 10});
            TypeInto(source, text);
            edit->Link(source.Out(0), inst->In(in));
        }
    }

    /// No input twice, since the order of its links counts; and only to the right, so nothing feeds itself.
    std::vector<Step> Plan(std::mt19937& random) const
    {
        std::vector<Step> steps;
        std::set<std::pair<int, int>> taken;
        const int count = m_all.size();
        for (int tries = 0; tries < 400; ++tries) {
            int from = random() % count, to = random() % count;
            if (from > to)
                std::swap(from, to);
            const CInst &source = *m_all[from], &sink = *m_all[to];
            if (from == to || source.GetParent() != sink.GetParent() || !source.OutputCount() || !sink.InputCount())
                continue;
            const int out = random() % source.OutputCount(), in = random() % sink.InputCount();
            if (!sink.In(in).IsLinked() && taken.emplace(to, in).second)
                steps.push_back({from, out, to, in});
        }
        for (int inst = 0; inst < count; ++inst)
            if (m_all[inst]->GetKind() == Kind::WirelessInput || m_all[inst]->GetKind() == Kind::WirelessOutput)
                steps.push_back({-1, 0, inst, 0});
        std::ranges::shuffle(steps, random);
        return steps;
    }

    /// Why it was refused; empty when it is done.
    std::string Do(const Step& step)
    {
        try {
            CInst& to = *m_all[step.to];
            if (step.from < 0)
                edit->SetLabelText(to, "A");
            else
                edit->Link(*m_all[step.from]->GetOutput(step.out), *to.GetInput(step.in));
            return "";
        } catch (const Refusal& refusal) {
            return refusal.what();
        }
    }

    std::string Name(const Step& step) const
    {
        const std::string to = m_all[step.to]->GetName();
        return step.from < 0
                   ? "name " + to
                   : Format("%s.%d > %s.%d", m_all[step.from]->GetName().c_str(), step.out, to.c_str(), step.in);
    }

    /// Makes another link, takes the step, and deletes that link again.
    void DoByADetour(const Step& step, const Step& detour)
    {
        const bool keepsItsValue = !m_all[detour.to]->PropGetValues().empty();
        const bool isTaken = !keepsItsValue && Do(detour).empty();
        const bool isDone = Do(step).empty();
        const auto leadsThere = [&](CLink* link) { return &link->End() == &m_all[detour.to]->In(detour.in); };
        if (isTaken)
            edit->Delete({{}, {*std::ranges::find_if(m_all[detour.from]->Out(detour.out).Links(), leadsThere)}});
        EXPECT_EQ(isDone ? "" : Do(step), "") << Name(step);
    }

    /// What was refused once must be refused in the end.
    void ExpectRefused(const std::vector<Step>& steps) const
    {
        for (const Step& step : steps)
            EXPECT_NE(WhyNotLink(*m_all[step.from]->GetOutput(step.out), *m_all[step.to]->GetInput(step.in)), "")
                << Name(step);
    }

    Outcome Listen()
    {
        Outcome outcome;
        Root().ForEachModule([&](CInstCustom& module) {
            for (const auto& inst : module.Insts()) {
                const auto note = [&](const auto& end) {
                    if (end->IsLinked())
                        outcome.types += Format(" %d ", end->GetIndex()) + std::string(GetConnTypeName(end->GetType()));
                };
                outcome.types += "\n" + inst->GetName() + ':';
                std::ranges::for_each(inst->Inputs(), note);
                outcome.types += " >";
                std::ranges::for_each(inst->Outputs(), note);
            }
        });
        synth->Service<SynthMidi>().SendFromKeyboard({MidiMessage::kNoteOn, 1, 60, 127});
        for (int buffer = 0; buffer < 4; ++buffer) {
            const Bytes data = hardware.PlayBuffer().data;
            const std::span samples(reinterpret_cast<const float*>(data.data()), data.size() / sizeof(float));
            outcome.sound.insert(outcome.sound.end(), samples.begin(), samples.end());
        }
        return outcome;
    }

    std::vector<CInst*> m_all;
};

} // namespace

TEST_F(LinkOrders, LeaveNoTrace)
{
    int links = 0, refusals = 0, heard = 0;
    for (int seed = 0; seed < CountFromEnvironment("LINK_ORDERS", 12); ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        PlaceAll();
        std::vector<Step> made, refused;
        for (const Step& step : Plan(random))
            (Do(step).empty() ? made : refused).push_back(step);
        ExpectRefused(refused);
        const Outcome first = Listen();
        links += made.size();
        refusals += refused.size();
        heard += std::ranges::any_of(first.sound, [](float sample) { return sample != 0; });

        const auto expectTheSame = [&](const char* when) {
            const Outcome outcome = Listen();
            EXPECT_EQ(outcome.types, first.types) << when;
            EXPECT_THAT(outcome.sound, testing::Pointwise(testing::FloatNear(1e-4f), first.sound)) << when;
        };
        for (int order = 0; order < 3; ++order) {
            std::ranges::shuffle(made, random);
            PlaceAll();
            std::vector<Step> detours = Plan(random);
            std::erase_if(detours, [](const Step& step) { return step.from < 0; });
            for (const Step& step : made)
                DoByADetour(step, detours[random() % detours.size()]);
            ExpectRefused(refused);
            expectTheSame("in another order");
        }
        Start(LoadModuleFile(File(), GetComponentFactory()).synth);
        expectTheSame("after a reload");
    }
    EXPECT_GT(links, 240);
    EXPECT_GT(refusals, 120);
    EXPECT_GT(heard, 3);
    TakeMessages();
}

TEST_F(LinkOrders, VoicesGoNoFurtherThanTheWaveOfWhichOnlyTheLengthIsAskedFor)
{
    CInst &voices = Place(Kind::VoicesToPoly), &wave = Place(Kind::WaveRead), &delay = Place(Kind::Delay);
    edit->Link(voices.Out(0), wave.In(1));
    edit->Link(wave.Out(0), delay.In(1));
    EXPECT_EQ(WhyNotLink(delay.Out(0), Place(Kind::ModuleOutput).In(0)), "");
}

TEST_F(LinkOrders, ABusThatTakesUpAStreamAgainAsksForWhatTheConsumerNeeds)
{
    CInst &source = Place(Kind::StreamAdd), &create = Place(Kind::BusCreate), &extract = Place(Kind::BusExtract);
    CInst &given = Place(Kind::String), &wanted = Place(Kind::String);
    TypeInto(given, "a");
    TypeInto(wanted, "a");
    edit->Link(given.Out(0), create.In(0));
    edit->Link(wanted.Out(0), extract.In(0));
    edit->Link(source.Out(0), *create.GetInput(1));
    edit->Link(create.Out(0), extract.In(1));
    edit->Link(*extract.GetOutput(0), Place(Kind::ModuleOutput).In(0));
    for (const auto& [name, type] : {std::pair("b", ConnectorType::Stream), std::pair("a", ConnectorType::Mono)}) {
        TypeInto(wanted, name);
        EXPECT_EQ(source.Out(0).GetType(), type) << name;
    }

    edit->Link(Place(Kind::BusCreate).Out(0), create.In(1));
    TypeInto(wanted, "b");
    EXPECT_EQ(source.Out(0).GetType(), ConnectorType::Stream) << "in a channel that carries a bus, too";
}

TEST_F(LinkOrders, AStreamIsWhatItsConsumerNeedsOnceASelectorTurnsToItsBus)
{
    CInst &source = Place(Kind::StreamAdd), &create = Place(Kind::BusCreate), &extract = Place(Kind::BusExtract);
    CInst &names = Place(Kind::String), &index = Place(Kind::Int), &selector = Place(Kind::Selector);
    TypeInto(names, "a");
    edit->Link(names.Out(0), create.In(0));
    edit->Link(names.Out(0), extract.In(0));
    edit->Link(index.Out(0), selector.In(0));
    edit->Link(source.Out(0), create.In(1));
    edit->Link(create.Out(0), *selector.GetInput(2));
    edit->Link(selector.Out(0), extract.In(1));
    edit->Link(extract.Out(0), Place(Kind::ModuleOutput).In(0));
    for (const auto& [chosen, type] : {std::pair("1", ConnectorType::Mono), std::pair("0", ConnectorType::Stream)}) {
        TypeInto(index, chosen);
        EXPECT_EQ(source.Out(0).GetType(), type) << chosen;
    }
}

TEST_F(LinkOrders, AChannelWhoseNameComesBackIsWhatItsConsumerNeedsAlsoWithoutABus)
{
    CInst &extract = Place(Kind::BusExtract), &names = Place(Kind::String);
    edit->Link(names.Out(0), extract.In(0));
    TypeInto(names, "a");
    edit->Link(extract.Out(0), Place(Kind::PolyToMono).In(0));
    TypeInto(names, "");
    TypeInto(names, "a");
    EXPECT_EQ(extract.Out(0).GetType(), ConnectorType::Poly);
}

TEST_F(LinkOrders, AStreamThatABusFeedsBackIsWhatItsConsumerNeeds)
{
    CInst &source = Place(Kind::Sine), &create = Place(Kind::BusCreate), &extract = Place(Kind::BusExtract);
    CInst &given = Place(Kind::String), &wanted = Place(Kind::String);
    TypeInto(wanted, "a");
    edit->Link(given.Out(0), create.In(0));
    edit->Link(wanted.Out(0), extract.In(0));
    edit->Link(source.Out(0), *create.GetInput(1));
    edit->Link(create.Out(0), extract.In(1));
    edit->Link(extract.Out(0), create.In(1));
    edit->Link(extract.Out(0), Place(Kind::ModuleOutput).In(0));
    TypeInto(given, "a");
    EXPECT_EQ(source.Out(0).GetType(), ConnectorType::Mono);
}

TEST_F(LinkOrders, AMatrixStaysWhatItsConsumerNeedsWhileItMakesRoomForAnotherLink)
{
    CInst& matrix = Place(Kind::ModulationMatrix);
    edit->Link(matrix.Out(0), Place(Kind::ModuleOutput).In(0));
    matrix.GetOutput(1); // as for a link that undo brings back
    EXPECT_EQ(matrix.Out(0).GetType(), ConnectorType::Mono);
}

TEST_F(LinkOrders, AStreamThatIsLinkedBesideABusLeavesItsChannelsAsTheyAre)
{
    CInst &create = Place(Kind::BusCreate), &names = Place(Kind::String), &port = Place(Kind::ModuleOutput);
    TypeInto(names, "a");
    edit->Link(names.Out(0), create.In(0));
    for (CInst* source : {&Place(Kind::Sine), &Number("0.5"), &create})
        edit->Link(source->Out(0), port.In(0));
    edit->Link(Place(Kind::StreamAdd).Out(0), create.In(1));
    ASSERT_EQ(port.In(0).GetType(), ConnectorType::Mono);
    EXPECT_EQ(create.In(1).GetType(), ConnectorType::Stream);
    Start(LoadModuleFile(File(), GetComponentFactory()).synth);
    EXPECT_EQ(Root().FindChildByKind(Kind::BusCreate)->In(1).GetType(), ConnectorType::Stream);
}
