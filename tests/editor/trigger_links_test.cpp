#include "editing_fixture.h"

#include "model/wiring/can_link.h"
#include "model/wiring/link.h"
#include "model/wiring/stream_types.h"
#include "support/harmless_kinds.h"
#include "support/probe.h"

namespace {

using K = Kind;

/// They answer by chance, by the clock, or by what they have heard of the edit.
constexpr K kFickle[] = {K::RandomNumber, K::SignalAnalyser, K::Time, K::Debug, K::MessageLog};

/// What the component has stored, and what it answers.
StringArray Look(CInst& inst)
{
    ArchiveWriter record;
    inst.SaveExtra(record);
    StringArray seen{std::string(record.Written().begin(), record.Written().end())};
    for (const auto& output : inst.Outputs())
        seen.push_back(output->GetString(inst.NewTriggerId()));
    return seen;
}

} // namespace

TEST_F(Editing, ALinkToATriggerChangesNoComponentWhetherItIsMadeMovedOrUndone)
{
    for (const K kind : HarmlessKinds()) {
        Start(std::make_unique<CSynth>(GetComponentFactory()));
        const Recipe root(*synth);
        const Ingredient inst = root.Add(kind);
        std::vector<Ingredient> boxes;
        for (const auto& input : inst->Inputs())
            if (CanLink(ConnectorType::String, input->GetType()) && !IsStream(input->GetType()))
                root->Contents().AddLink(boxes.emplace_back(root.Add(K::String))->Out(0), *input);
        for (const char* text : {"2", "1"}) // so that it holds something,
            for (const Ingredient& box : boxes)
                box.Holding(text);
        for (const Ingredient& box : boxes) // and would now do something else
            if (box->Out(0).Links().front()->End().GetType() != ConnectorType::Trigger)
                box.Holding("3");

        const Recipe module = root.Module();
        module.Input(ConnectorType::Float) >> module.Output(ConnectorType::Float);
        const Ingredient sources[] = {root.Add(K::TriggerButton), root.Add(K::Float).Holding("5"), Ingredient(*module)};
        const Ingredient elsewhere = root.Add(K::Counter);
        for (const auto& input : inst->Inputs()) {
            if (input->GetType() != ConnectorType::Trigger || std::ranges::count(kFickle, kind) > 0)
                continue;
            SCOPED_TRACE(inst->GetName() + ", " + input->GetName());
            const StringArray before = Look(*inst);
            for (const Ingredient& source : sources) {
                CInstOutput& output = source->Out(0);
                const std::pair<const char*, std::function<void()>> steps[] = {
                    {"linked", [&] { edit->Link(output, *input); }},
                    {"led elsewhere", [&] { edit->Replug(*output.Links().front(), elsewhere->In(0)); }},
                    {"undone", [&] { edit->Undo(); }},
                    {"undone again", [&] { edit->Undo(); }},
                    {"redone", [&] { edit->Redo(); }},
                };
                for (const auto& [step, work] : steps) {
                    work();
                    EXPECT_EQ(Look(*inst), before) << step;
                }
            }
            edit->Link(root.Add(K::Float)->Out(0), module->In(0));
            EXPECT_EQ(Look(*inst), before) << "by way of a module";
            for (const K passing : {K::Boolean, K::FloatSwitch}) {
                const Ingredient box = root.Add(passing);
                edit->Link(box->Out(0), *input);
                edit->Link(sources[1]->Out(0), box->In(0));
                EXPECT_EQ(Look(*inst), before) << "behind a box that gets a link";
                edit->Delete({{}, {box->In(0).Links().front()}});
                EXPECT_EQ(Look(*inst), before) << "behind a box that loses its link";
            }
        }
    }
    TakeMessages();
}

TEST_F(Editing, ALinkAndAnUndoAreNoEventsForWhatActsOnEach)
{
    CInst &events = Place(K::Events), &machine = Place(K::StateMachine), &counter = Place(K::Counter);
    CInst &converter = Place(K::FloatToTrigger), &note = Place(K::NoteEvent), &box = Number("1"), &source = Number("1");
    TypeInto(events, "floatin go; floatout level; go.trigger(){ level = 1; }");
    edit->Link(converter.Out(0), counter.In(0));
    Probe& heard = Probe::AddTo(Root(), {ConnectorType::Midi}, {});
    int notes = 0;
    heard.onMidi = [&](const MidiMessage&) { ++notes; };
    Root().Contents().AddLink(note.Out(0), heard.In(0));
    const auto look = [&] {
        const int id = synth->NewTriggerId();
        return std::tuple(events.Out(1).GetFloat(id), machine.Out(0).GetInt(id), counter.Out(0).GetInt(id), notes);
    };
    for (CInstInput* input : {&events.In(0), &machine.In(0), &converter.In(0), &note.In(4)})
        edit->Link(box.Out(0), *input);
    edit->Link(source.Out(0), box.In(0));
    CInst& analyser = Place(K::SignalAnalyser); // which tells of the streams that it gets
    edit->Link(analyser.Out(0), counter.In(0));
    edit->Link(Place(K::Sine).Out(0), analyser.In(0));
    EXPECT_EQ(look(), std::tuple(0, 0, 0, 0));
    Press(source);
    EXPECT_EQ(look(), std::tuple(1, 2, 1, 1));
    edit->Undo();
    EXPECT_EQ(notes, 1);
}

TEST_F(Editing, AStateMachineReturnsToItsStateInTheMapOfThatTime)
{
    CInst &event = Number("1"), &map = Place(K::String), &machine = Place(K::StateMachine);
    edit->Link(event.Out(0), machine.In(0));
    edit->Link(map.Out(0), machine.In(1));
    TypeInto(map, "s1; 1->5; s5; 1->7; s7;");
    Press(event);
    TypeInto(map, "s1;");
    edit->Undo();
    Press(event);
    for (const int state : {7, 5, 0}) {
        EXPECT_EQ(machine.Out(0).GetInt(machine.NewTriggerId()), state);
        edit->Undo();
    }
}
