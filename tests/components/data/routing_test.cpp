#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/sound/voice_patch.h"
#include "support/undo_point.h"

#include "model/messages/midi_message.h"
#include "model/wiring/link.h"
#include "platform/text/text.h"

#include <gmock/gmock.h>

#include <random>

namespace {

using enum ConnectorType;
using testing::Each;
using testing::FloatNear;

class Routing : public SchematicTest {
protected:
    Ingredient Named(const Recipe& module, Kind kind, const char* names)
    {
        return module.Add(Kind::String).Holding(names) >> module.Add(kind);
    }

    Ingredient Sink(ConnectorType type) { return Ingredient(Probe::AddTo(*root, {type}, {})); }

    /// A stream of one value.
    Ingredient Steady(double value) { return root.Add(Kind::Float).Holding(value) >> root.Add(Kind::StreamAdd); }

    /// A module around a Bus Extract.
    Recipe Extracting(const char* names, int count)
    {
        const Recipe module = root.Module();
        const auto extract = Named(module, Kind::BusExtract, names);
        module.Input(Bus) >> extract[1];
        for (int out = 0; out < count; ++out)
            extract[out] >> module.Add(Kind::ModuleOutput, {40, 6 * out});
        return module;
    }

    int NewId() { return synth.NewTriggerId(); }
    Ingredient index = root.Add(Kind::Int);
};

} // namespace

TEST_F(Routing, ABusCarriesValuesByNameIntoAModule)
{
    const auto bus = Named(root, Kind::BusCreate, " góra, name\r\nlist, dół");
    const auto level = root.Add(Kind::Float).Holding(0.5);
    level >> bus["góra"];
    root.Add(Kind::String).Holding("lead") >> bus["name"];
    root.Add(Kind::String).Holding("1,2,3") >> bus["list"];

    const Recipe inside = Extracting("list,missing,name,g\xF3ra", 4);
    bus >> inside;
    const auto list = inside[0] >> Sink(ConnectorType::FloatArray), missing = inside[1] >> Sink(Float);
    const auto name = inside[2] >> Sink(String), number = inside[3] >> Sink(Float);
    EXPECT_EQ(*list->In(0).GetFloatArray(NewId()), (::FloatArray{1, 2, 3}));
    EXPECT_EQ(missing->In(0).GetFloat(NewId()), 0);
    EXPECT_EQ(name->In(0).GetString(NewId()), "lead");

    bus >> inside; // two ways: the values add up, but the trigger comes once
    name.As<Probe>().triggers = number.As<Probe>().triggers = 0;
    level.Holding(2);
    EXPECT_EQ(number->In(0).GetFloat(NewId()), 4);
    EXPECT_EQ(number.As<Probe>().triggers, 1);
    EXPECT_EQ(name.As<Probe>().triggers, 0);
}

TEST_F(Routing, ChannelsFollowTheNamesAndKeepTheirLinks)
{
    const auto names = root.Add(Kind::String).Holding("a,b,c"), bus = names >> root.Add(Kind::BusCreate);
    const auto source = root.Add(Kind::Float).Holding(7);
    source >> bus["c"];
    names.Holding("a");
    ASSERT_EQ(bus->InputCount(), 4);
    EXPECT_EQ(bus->In(2).GetName(), "*not applicable");

    const UndoPoint linked(synth);
    root->Contents().RemoveInst(*source);
    EXPECT_EQ(bus->InputCount(), 2);
    linked.Return();
    root->Contents().RemoveInst(*bus);
    linked.Return();
    ASSERT_EQ(bus->InputCount(), 4);
    names.Holding("a,b,c");
    const auto extract = Named(root, Kind::BusExtract, "c");
    bus >> extract[1];
    EXPECT_EQ(extract->Out(0).GetFloat(NewId()), 7);
    EXPECT_EQ(bus->In(3).GetType(), Float);

    const auto shown = extract >> root.Add(Kind::Float), counter = extract >> root.Add(Kind::Counter);
    for (const auto& [text, value] : {std::pair("a,b,d", 0), {"a,b,c", 7}, {"a,b,c,d", 7}}) {
        names.Holding(text);
        EXPECT_EQ(shown->Out(0).GetFloat(NewId()), value) << text;
        EXPECT_EQ(counter->Out(0).GetInt(NewId()), 0) << text;
    }

    names.Holding(std::string(1000, ','));
    EXPECT_EQ(Reloaded()->Root().Insts()[bus->GetIndexInParent()]->InputCount(), 256);
}

TEST_F(Routing, ALoadedBusIsThereForWhatTakesInAValueBeforeIt)
{
    const auto divider = root.Add(Kind::TriggerDiv), counter = divider >> root.Add(Kind::Counter);
    const auto extract = Named(root, Kind::BusExtract, "by"), bus = Named(root, Kind::BusCreate, "by");
    root.Add(Kind::Int).Holding(3) >> bus["by"];
    bus >> extract[1];
    extract >> divider[1];

    const std::unique_ptr<CSynth> loaded = Reloaded();
    const auto twin = [&](const Ingredient& inst) { return loaded->Root().Insts()[inst->GetIndexInParent()].get(); };
    for (int trigger = 0; trigger < 3; ++trigger)
        twin(divider)->L2R_Trigger(loaded->NewTriggerId(), 0);
    EXPECT_EQ(twin(counter)->Out(0).GetInt(loaded->NewTriggerId()), 1);
}

TEST_F(Routing, ALoadedBusHasTheNamesThatComeOverALaterOne)
{
    const auto named = root.Add(Kind::BusCreate);
    const auto extract = Named(root, Kind::BusExtract, "list"), bus = Named(root, Kind::BusCreate, "list");
    root.Add(Kind::String).Holding("a,b") >> bus["list"];
    bus >> extract[1];
    extract >> named;
    EXPECT_EQ(Reloaded()->Root().Insts()[named->GetIndexInParent()]->InputCount(), 3);
}

TEST_F(Routing, ALoadedBusHasTheNamesThatComeOverItself)
{
    const auto extract = Named(root, Kind::BusExtract, "a"), bus = Named(root, Kind::BusCreate, "a");
    root.Add(Kind::String).Holding(",b") >> bus["a"];
    bus >> extract[1];
    extract >> bus;
    for (int load = 0; load < 300; ++load) // a loop of each would use up the time that all share
        ASSERT_EQ(Reloaded()->Root().Insts()[bus->GetIndexInParent()]->InputCount(), 3) << load;
}

TEST_F(Routing, ABusThatIsLedBackIntoItselfHasTheSameChannelsAtEachMatch)
{
    const ScopedValue unhurried(Journey::timeForLoops, std::chrono::minutes(1));
    const auto extract = Named(root, Kind::BusExtract, "a"), bus = Named(root, Kind::BusCreate, "a");
    const auto selector = root.Add(Kind::Selector);
    bus >> bus["a"];
    bus >> selector[1];
    selector >> selector[1];
    selector >> extract[1];
    extract >> extract[1];
    for (int match = 0; match < 3; ++match) {
        OutputList found;
        extract->L2R_Trigger(NewId(), 1);
        extract->In(1).GetChannel(NewId(), "a", found);
        EXPECT_EQ(found.size(), 2u) << match; // as it is, and as the bus that it has in its own channel
    }
}

TEST_F(Routing, ASelectorPassesWhatItsIndexNames)
{
    const auto selector = index >> root.Add(Kind::Selector);
    const auto first = root.Add(Kind::String).Holding("first"), second = root.Add(Kind::String).Holding("second");
    first >> selector[1];
    second >> selector[2];
    Probe& sink = (selector >> Sink(String)).As<Probe>();

    const auto after = [&](Ingredient box, const char* value) {
        sink.triggers = 0;
        box.Holding(value);
        return std::pair(sink.triggers, sink.In(0).GetString(NewId()));
    };
    EXPECT_EQ(after(index, "-1"), std::pair(0, std::string("first")));
    EXPECT_EQ(after(second, "2nd"), std::pair(0, std::string("first")));
    EXPECT_EQ(after(index, "7"), std::pair(1, std::string("2nd")));
    EXPECT_EQ(after(second, "two"), std::pair(1, std::string("two")));
    root->Contents().DeleteInst(sink);
    EXPECT_EQ(Reloaded()->Root().Insts()[selector->GetIndexInParent()]->Out(0).GetString(0), "two");
}

TEST_F(Routing, ATriggerThatAlsoComesByASelectorIsStillTheSame)
{
    for (const Kind kind : {Kind::Selector, Kind::Multiplexer}) {
        const auto button = root.Add(Kind::TriggerButton), router = root.Add(kind);
        const auto gate = root.Add(Kind::TriggerSwitch), count = gate >> root.Add(Kind::Counter);
        root.Add(Kind::Boolean).Holding("True") >> gate[1];
        button >> gate;
        button >> router[1];
        router >> gate;
        button->Out(0).SendTrigger(NewId());
        EXPECT_EQ(count->Out(0).GetInt(NewId()), 1) << router->GetName();
    }
}

TEST_F(Routing, ACounterThatAMultiplexerLeadsBackStopsAtItsLimit)
{
    const ScopedValue unhurried(Journey::timeForLoops, std::chrono::minutes(1));
    const auto start = root.Add(Kind::TriggerButton), counter = start >> root.Add(Kind::Counter);
    const auto isDone = counter >> root.Add(Kind::IntGreaterOrEqual), way = isDone >> root.Add(Kind::Multiplexer);
    root.Add(Kind::Int).Holding(600) >> isDone[1];
    counter >> way[1];
    way[0] >> counter;
    way[1] >> root.Add(Kind::Int);
    start->Out(0).SendTrigger(NewId());
    EXPECT_EQ(counter->Out(0).GetInt(NewId()), 600);
}

TEST_F(Routing, WhatIsLeftOfTheSourcesIsToldBehindASelectorAndABus)
{
    const auto selector = index.Holding(1) >> root.Add(Kind::Selector), bus = Named(root, Kind::BusCreate, "a");
    const auto names = root.Add(Kind::String).Holding("other,a"), extract = names >> root.Add(Kind::BusExtract);
    const auto power = root.Add(Kind::FloatPower);
    root.Add(Kind::String).Holding("0.5") >> selector[1];
    root.Add(Kind::String).Holding("2.5") >> selector[2] >> bus["a"] >> extract[1];
    root.Add(Kind::Float).Holding(1) >> power[0];
    extract[1] >> power[1];
    const auto result = [&] { return power->Out(0).GetFloat(NewId()); };

    const UndoPoint linked(synth);
    root.Add(Kind::Int) >> selector[1]; // beside which all is read as whole numbers
    EXPECT_EQ(result(), 2);
    linked.Return();
    EXPECT_EQ(result(), 2.5f);
    names.Holding("other");
    EXPECT_EQ(result(), 0);
    linked.Return();
    root->Contents().DeleteLink(*selector->In(2).Links().front());
    EXPECT_EQ(result(), 0.5f);
    root->Contents().DeleteLink(*bus->In(1).Links().front());
    EXPECT_EQ(result(), 0);
}

TEST_F(Routing, AnIndexBeyondTheBranchesSelectsThoseThatAreLinkedLater)
{
    const auto selector = index.Holding(1) >> root.Add(Kind::Selector), output = selector >> AddOwn<TestOutput>(root);
    for (const int branch : {0, 1})
        Steady(0.25 * branch) >> selector[1 + branch];
    root.Finish();
    EXPECT_THAT(output.As<TestOutput>().Play(4), Each(0.25f));
    index.Holding(0);
    EXPECT_THAT(output.As<TestOutput>().Play(4), Each(0));
}

TEST_F(Routing, AMultiplexerGrowsShrinksAndReturnsWithUndo)
{
    const auto mux = index >> root.Add(Kind::Multiplexer), source = root.Add(Kind::Float).Holding(5);
    const auto first = mux[0] >> Sink(String), second = mux[1] >> Sink(String);
    source >> mux[1];
    index.Holding(9);
    const auto state = [&] {
        return std::tuple(mux->OutputCount(), mux->In(1).GetType(), first->In(0).GetString(NewId()),
                          second->In(0).GetString(NewId()));
    };
    const auto whole = state();
    EXPECT_EQ(whole, std::tuple(3, Float, "0", "5"));

    const UndoPoint linked(synth);
    root->Contents().RemoveInst(*mux);
    linked.Return();
    EXPECT_EQ(state(), whole);

    for (const Ingredient end : {first, second, source})
        root->Contents().RemoveInst(*end);
    EXPECT_EQ(state(), std::tuple(1, Template, "", ""));
    linked.Return();
    EXPECT_EQ(state(), whole);
}

TEST_F(Routing, ABranchMayGoWhileItsTriggerIsOnItsWay)
{
    const auto mux = index >> root.Add(Kind::Multiplexer);
    Probe& sink = (mux[2] >> Sink(Float)).As<Probe>();
    sink.onTrigger = [&](int) { root->Contents().DeleteInst(sink); };
    index.Holding(2);
    EXPECT_EQ(mux->OutputCount(), 1);
}

TEST_F(Routing, AMultiplexerSilencesItsOtherOutputsEvenIfTheChosenLeadsNowhere)
{
    const auto output = AddOwn<TestOutput>(root), mux = index >> root.Add(Kind::Multiplexer);
    Steady(0.25) >> mux[1];
    mux[0] >> output[0];
    mux[1] >> output[1];
    mux[2] >> root.Add(Kind::StreamAdd);
    root.Finish();
    for (const int chosen : {0, 1, 2, 0}) {
        index.Holding(chosen);
        const auto sound = output.As<TestOutput>().PlayStereo(4);
        for (const int channel : {0, 1})
            EXPECT_THAT(sound[channel], Each(channel == chosen ? 0.25f : 0)) << chosen;
    }
}

TEST_F(Routing, AChangeOfIndexIsOneRelinkEvenIfAPullSawItFirst)
{
    const auto output = AddOwn<TestOutput>(root), mux = root.Add(Kind::Multiplexer);
    (index >> Sink(Int)).As<Probe>().onTrigger = [&](int id) { mux->Out(0).GetFloat(id); };
    index >> mux;
    Steady(0.25) >> mux[1];
    mux[0] >> output[0];
    mux[1] >> output[1];
    Probe& listings = (output >> Sink(String)).As<Probe>();
    root.Finish();

    listings.triggers = 0;
    index.Holding(1);
    EXPECT_EQ(listings.triggers, 1);
    EXPECT_THAT(output.As<TestOutput>().PlayStereo(4)[1], Each(0.25f));
}

TEST_F(Routing, MonoStreamsCrossMergedAndSelectedBuses)
{
    const auto busOf = [&](const char* names, double first, double second) {
        const auto bus = Named(root, Kind::BusCreate, names);
        Steady(first) >> bus[1];
        return Steady(second) >> bus[2];
    };
    const auto selector = index >> root.Add(Kind::Selector), output = AddOwn<TestOutput>(root);
    busOf("left,right", 0.125, 0.25) >> selector[1];
    busOf("right,left", 0.5, 0.25) >> selector[2];
    busOf("other,left", 1, 0.125) >> selector[2];
    const Recipe inside = Extracting("left,right", 2);
    selector >> inside;
    inside[0] >> output[0];
    inside[1] >> output[1];
    root.Finish();

    EXPECT_EQ(output.As<TestOutput>().PlayStereo(1), (TestOutput::Stereo{{{0.125f}, {0.25f}}}));
    index.Holding(1);
    EXPECT_EQ(output.As<TestOutput>().PlayStereo(1), (TestOutput::Stereo{{{0.375f}, {0.5f}}}));
}

TEST_F(Routing, AllExtractsOfABusAreHeardToSwitchTogether)
{
    const auto names = root.Add(Kind::String).Holding("left,right"), wanted = root.Add(Kind::String).Holding("a");
    const Ingredient buses[] = {names >> root.Add(Kind::BusCreate), Named(root, Kind::BusCreate, "left,right")};
    const auto outer = Named(root, Kind::BusCreate, "a,b"), inner = wanted >> root.Add(Kind::BusExtract);
    const auto selector = index >> root.Add(Kind::Selector), output = AddOwn<TestOutput>(root);
    outer >> inner[1];
    for (const int i : {0, 1}) {
        Steady(1 + i) >> buses[i][1];
        Steady(3 + i) >> buses[i][2];
        buses[i] >> outer[1 + i];
        buses[i] >> selector[1 + i];
    }
    const auto left = Named(root, Kind::BusExtract, "left"), right = Named(root, Kind::BusExtract, "right");
    left >> output[0];
    right >> output[1];

    const auto hear = [&](const Ingredient& bus, const Ingredient& control, const auto& value) {
        bus >> left[1];
        bus >> right[1];
        root.Finish();
        control.Holding(value);
        const TestOutput::Stereo sound = output.As<TestOutput>().PlayStereo(1);
        for (const auto& extract : {left, right})
            root->Contents().DeleteLink(*extract->In(1).Links().front());
        return sound;
    };
    EXPECT_EQ(hear(selector, index, 1), (TestOutput::Stereo{{{2}, {4}}}));
    EXPECT_EQ(hear(inner, wanted, "b"), (TestOutput::Stereo{{{2}, {4}}}));
    EXPECT_EQ(hear(buses[0], names, "right,left"), (TestOutput::Stereo{{{3}, {1}}}));
}

TEST_F(Routing, WhereChannelsOfAnotherBusMeetNoOldValueIsLeft)
{
    const auto selector = index >> root.Add(Kind::Selector), extract = Named(root, Kind::BusExtract, "a,b");
    for (const int value : {1, 2}) {
        const auto bus = Named(root, Kind::BusCreate, "a,b");
        root.Add(Kind::Float).Holding(value) >> bus["a"];
        root.Add(Kind::Float).Holding(10 * value) >> bus["b"];
        bus >> selector[value];
    }
    selector >> extract[1];
    const auto sum = extract[0] >> root.Add(Kind::FloatAdd);
    extract[1] >> root.Add(Kind::Float) >> sum[1];
    const auto shown = sum >> root.Add(Kind::Float);
    for (const int chosen : {1, 0}) {
        index.Holding(chosen);
        EXPECT_EQ(shown->Out(0).GetFloat(NewId()), 11 * (chosen + 1));
    }
}

TEST_F(Routing, ChannelsOfOneNameAnswerWithTheFirstAndTellOfAll)
{
    const auto bus = Named(root, Kind::BusCreate, "a,a"), extract = Named(root, Kind::BusExtract, "a");
    const auto first = root.Add(Kind::Float).Holding(1), second = root.Add(Kind::Float).Holding(2);
    first >> bus[1];
    second >> bus[2];
    bus >> extract[1];
    Probe& sink = (extract >> Sink(Float)).As<Probe>();
    sink.triggers = 0;
    second.Holding(3);
    first.Holding(4);
    EXPECT_EQ(sink.triggers, 2);
    EXPECT_EQ(sink.In(0).GetFloat(NewId()), 4);
}

TEST_F(Routing, ABusCarriesAStreamOnlyToWhatCanReadIt)
{
    const auto bus = Named(root, Kind::BusCreate, "mask,double,sound"), output = AddOwn<TestOutput>(root);
    Steady(0.01) >> root.Add(Kind::StreamGreater) >> bus["mask"];
    Steady(0.01) >> root.Add(Kind::StreamToDouble) >> bus["double"];
    Steady(0.01) >> bus["sound"];
    const auto wanted = root.Add(Kind::String), extract = wanted >> root.Add(Kind::BusExtract);
    bus >> extract[1];
    extract >> output;
    root.Finish();
    for (const auto& [name, heard] : {std::pair("mask", 0.0f), {"double", 0.0f}, {"sound", 0.01f}, {"double", 0.0f}}) {
        wanted.Holding(name);
        EXPECT_THAT(output.As<TestOutput>().Play(4), Each(heard)) << name;
    }
    const Recipe narrow = root.Module();
    const auto code = narrow.Add(Kind::Assembler)
                          .Holding("streamin a; streamout b; movaps xmm0,a; cvtpd2ps xmm0,xmm0; movaps b,xmm0;");
    narrow.Add(Kind::ModuleInput) >> code;
    code[1] >> narrow.Add(Kind::ModuleOutput);
    root->Contents().DeleteLink(*extract->Out(0).Links().front());
    extract >> narrow >> output;
    root.Finish();
    EXPECT_THAT(output.As<TestOutput>().Play(1), Each(0.01f));
}

TEST_F(Routing, ABusCarriesMidiAndViews)
{
    const auto bus = Named(root, Kind::BusCreate, "keys,panel"), extract = Named(root, Kind::BusExtract, "panel,keys");
    bus >> extract[1];
    Probe& source = Probe::AddTo(*root, {}, {Midi, View});
    Ingredient(source)[0] >> bus[1];
    Ingredient(source)[1] >> bus[2];
    Probe &panel = (extract[0] >> Sink(View)).As<Probe>(), &ear = (extract[1] >> Sink(Midi)).As<Probe>();
    int notes = 0;
    ear.onMidi = [&](const MidiMessage&) { ++notes; };
    panel.onHitTest = [](PointF point) { return point.x == 1; };
    source.Out(0).Midi(NewId(), {MidiMessage::kNoteOn, 1, 60, 100});
    EXPECT_EQ(notes, 1);
    EXPECT_TRUE(source.Out(1).HitTest(NewId(), {1, 0}));
    EXPECT_FALSE(source.Out(1).HitTest(NewId(), {2, 0}));
}

TEST_F(Routing, ABusWithinABusFollowsAllNames)
{
    const auto output = AddOwn<TestOutput>(root);
    const auto inner = root.Add(Kind::String).Holding("a,b"), outer = root.Add(Kind::String).Holding("x,y");
    const auto innerBus = inner >> root.Add(Kind::BusCreate), outerBus = outer >> root.Add(Kind::BusCreate);
    Steady(0.125) >> innerBus[1];
    Steady(0.25) >> innerBus[2];
    innerBus >> outerBus[1];
    const auto middle = Named(root, Kind::BusExtract, "x"), last = Named(root, Kind::BusExtract, "a");
    outerBus >> middle[1];
    middle >> last[1];
    last >> output;
    root.Finish();
    EXPECT_THAT(output.As<TestOutput>().Play(4), Each(0.125f));
    inner.Holding("b,a");
    EXPECT_THAT(output.As<TestOutput>().Play(4), Each(0.25f));
    outer.Holding("y,x");
    EXPECT_THAT(output.As<TestOutput>().Play(4), Each(0));
}

TEST_F(Routing, AnEnvelopeWaitsBehindASwitchedBus)
{
    const VoicePatch patch(root);
    const auto selector = index >> root.Add(Kind::Selector), extract = Named(root, Kind::BusExtract, "level");
    for (const int input : {1, 2}) {
        const auto bus = Named(root, Kind::BusCreate, "level");
        patch.Envelope({30000, 1, 1, 1}) >> bus[1];
        bus >> selector[input];
    }
    selector >> extract[1];
    patch.Product(extract, patch.voices[1]) >> patch.mix;
    root.Finish();

    patch.NoteOn(60);
    const float reached = patch.Play(4000).back();
    index.Holding(1);
    EXPECT_LT(patch.Play(1).back(), reached / 2);
    index.Holding(0);
    EXPECT_GT(patch.Play(1).back(), reached);
}

TEST_F(Routing, HeldNotesOutlastASwitchBehindABus)
{
    const VoicePatch patch(root);
    const auto selector = index >> root.Add(Kind::Selector), bus = Named(root, Kind::BusCreate, "pitch,level");
    patch.Envelope({1, 1, 0.002f, 1}) >> selector[1];
    patch.Envelope({1, 1, 0.004f, 1}) >> selector[2];
    patch.voices[1] >> bus["pitch"];
    selector >> bus["level"];
    const Recipe inside = Extracting("level,pitch", 2);
    bus >> inside;
    patch.Product(inside[0], inside[1]) >> patch.mix;
    root.Finish();
    EXPECT_EQ(selector->In(2).GetFirstSourceType(), Poly);

    patch.NoteOn(40);
    patch.NoteOn(60);
    for (const int chosen : {0, 1, 0}) {
        index.Holding(chosen);
        patch.Play(4000);
        EXPECT_THAT(patch.Play(8), Each(FloatNear(chosen ? 0.4f : 0.2f, 1e-3f))) << chosen;
    }

    // The envelope that isn't heard never ends, and must not hold the voices.
    patch.NoteOff(40);
    patch.NoteOff(60);
    for (int buffer = 0; buffer < 3; ++buffer)
        patch.Play(4000);
    EXPECT_FALSE(patch.HasProcesses());
}

TEST_F(Routing, AMultiplexerInAModuleMovesHeldNotes)
{
    const VoicePatch patch(root);
    const Recipe module = root.Module();
    const auto mux = module.Input(Int, {0, 0}) >> module.Add(Kind::Multiplexer);
    module.Input(Stream, {0, 6}) >> mux[1];
    for (const int out : {0, 1, 2})
        mux[out] >> module.Output(Stream, {40, 6 * out});
    index >> module[0];
    patch.Product(patch.Envelope({1, 1, 0.005f, 1}), patch.voices[1]) >> module[1];
    module[0] >> patch.mix;
    module[1] >> root.Add(Kind::PolyToMono) >> patch.output[1];
    root.Finish();

    patch.NoteOn(50);
    for (const int chosen : {0, 1, 2, 0}) {
        index.Holding(chosen);
        patch.Play(4000);
        const auto sound = patch.output.As<TestOutput>().PlayStereo(4);
        for (const int channel : {0, 1})
            EXPECT_THAT(sound[channel], Each(FloatNear(channel == chosen ? 0.25f : 0, 1e-3f))) << chosen;
    }
}

TEST_F(Routing, OneIndexBringsInCodeForTheVoicesAndForTheirSum)
{
    const VoicePatch patch(root);
    const auto selectCode = [&](const char* text) {
        const auto selector = index >> root.Add(Kind::Selector);
        for (const char* level : {"1", "2"})
            root.Add(Kind::Code).Holding(ReplaceAll(text, "#", level))["y"] >> selector[selector->InputCount() - 1];
        return selector;
    };
    selectCode("streamout y; float level; stage(0) { level = 10*#; } y = level;") >> patch.output;
    patch.Product(patch.voices["Vel"], selectCode("streamout y; float level; stage(0) { level = #; } y = level;")) >>
        patch.mix;
    root.Finish();
    patch.NoteOn(60);
    for (const int chosen : {0, 1, 0}) {
        index.Holding(chosen);
        EXPECT_THAT(patch.Play(4), Each(11 * (chosen + 1)));
    }
}

TEST_F(Routing, CodeThatIsLinkedWhereASelectorListensIsInitialisedOnce)
{
    const VoicePatch patch(root);
    const auto selector = index.Holding(1) >> root.Add(Kind::Selector);
    Steady(1) >> selector[1];
    selector >> patch.output;
    root.Finish();
    root.Add(Kind::Code).Holding("streamout y; float n; stage(0) { n = n+0.25; } y = n;")["y"] >> selector[2];
    EXPECT_THAT(patch.Play(2), Each(0.25));
}

/// Each says in a stage of its own how it starts. Some need more than that stage sets, or look at what comes in.
constexpr const char* kCodes[] = {
    "streamin x; streamout y; float level; stage(0) { level = 0.5; } y = x*level;",
    "streamin x; streamout y; float step, sum = 1; stage(0) { step = 0.25; } sum = sum+step; y = x+sum;",
    "streamin x; streamout y; float i, a[5] = 0.5; stage(0) { a[2] = 2; } y = a[i]*x; a[i] = x; i = (i+1) & (i < 4);",
    "streamin x; streamout y; float first; stage(0) { first = x+1; } y = x-first;",
};

/// An instrument with one of the codes between its envelope and its output, and how another takes that place.
struct Switched {
    using Choose = std::function<void(int code)>;
    using Build = std::function<Choose(const VoicePatch& patch, const LinkEnd& envelope)>;

    explicit Switched(const Build& build)
        : choose(build(patch, patch.Product(patch.Envelope({90, 9, 0.5f, 70}), patch.voices[1])))
    {
        patch.root.Finish();
    }

    CSynth synth{GetComponentFactory()};
    VoicePatch patch{Recipe(synth)};
    Choose choose;
};

Switched::Choose Type(const VoicePatch& patch, const LinkEnd& envelope)
{
    const auto code = envelope >> patch.root.Add(Kind::Code).Holding(kCodes[0]);
    code["y"] >> patch.mix;
    return [code](int chosen) { code->PropSetValues({kCodes[chosen]}); };
}

/// By a Selector or a Matrix. The text that chooses a code ends alike for all.
Switched::Build Route(Kind kind, const std::string& ending)
{
    return [=](const VoicePatch& patch, const LinkEnd& envelope) {
        const auto choice = patch.root.Add(Kind::String).Holding("0" + ending), router = choice >> patch.root.Add(kind);
        for (const char* text : kCodes)
            (envelope >> patch.root.Add(Kind::Code).Holding(text))["y"] >> router[router->InputCount() - 1];
        router >> patch.mix;
        return [=](int chosen) { choice.Holding(std::to_string(chosen) + ending); };
    };
}

/// Each code has a Multiplexer that leads it to the sum, or nowhere.
Switched::Choose Multiplex(const VoicePatch& patch, const LinkEnd& envelope)
{
    std::vector<Ingredient> doors;
    for (const char* text : kCodes) {
        doors.push_back(patch.root.Add(Kind::Int).Holding(doors.empty()));
        const auto multiplexer = doors.back() >> patch.root.Add(Kind::Multiplexer);
        (envelope >> patch.root.Add(Kind::Code).Holding(text))["y"] >> multiplexer[1];
        multiplexer[1] >> patch.mix;
    }
    return [doors](int chosen) {
        for (int code = 0; code < std::ssize(doors); ++code)
            doors[code].Holding(code == chosen);
    };
}

/// All codes are channels of a bus.
Switched::Choose Extract(const VoicePatch& patch, const LinkEnd& envelope)
{
    const auto name = patch.root.Add(Kind::String).Holding("0"), extract = name >> patch.root.Add(Kind::BusExtract);
    const auto bus = patch.root.Add(Kind::String).Holding("0,1,2,3") >> patch.root.Add(Kind::BusCreate);
    for (int code = 0; code < std::ssize(kCodes); ++code)
        (envelope >> patch.root.Add(Kind::Code).Holding(kCodes[code]))["y"] >> bus[1 + code];
    bus >> extract[1];
    extract >> patch.mix;
    return [name](int chosen) { name.Holding(std::to_string(chosen)); };
}

TEST(Switching, SoundsForHeldNotesAsIfTheCodeWereTypedIn)
{
    constexpr int kTurns = 60;
    const int first = CountFromEnvironment("FIRST_SEED", 1), last = CountFromEnvironment("LAST_SEED", first + 2);
    for (int seed = first; seed <= last; ++seed) {
        std::mt19937 random(seed);
        Switched typed(Type),
            others[] = {Switched(Route(Kind::Selector, "")), Switched(Route(Kind::ModulationMatrix, ",0")),
                        Switched(Multiplex), Switched(Extract)};
        for (int turn = 0; turn < kTurns; ++turn) {
            const int action = random() % 3, note = 60 + random() % 6, code = random() % std::size(kCodes);
            const int frames = 1 + random() % 50;
            const auto play = [&](Switched& instrument) {
                action == 0   ? instrument.choose(code)
                : action == 1 ? instrument.patch.NoteOn(note)
                              : instrument.patch.NoteOff(note);
                return instrument.patch.Play(frames);
            };
            const std::vector<float> expected = play(typed);
            for (Switched& other : others)
                ASSERT_EQ(play(other), expected) << "seed " << seed << ", turn " << turn << ", way " << &other - others;
        }
    }
}
