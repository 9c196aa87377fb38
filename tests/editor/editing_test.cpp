// Edits and their history, on a schematic that plays.
#include "editing_fixture.h"

#include "components/dsp/memory/mem.h"
#include "editor/editing/clipping.h"
#include "editor/editing/panel_places.h"
#include "engine/devices/midi/synth_midi.h"
#include "model/messages/midi_message.h"
#include "model/module/ports.h"
#include "model/panel/module_gui.h"
#include "model/presets/preset_base.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "model/wiring/connector_labels.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "platform/threads/timer.h"
#include "support/fixtures.h"
#include "support/schematic.h"
#include "support/screen/panels.h"
#include "support/time_limit.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <random>

using Type = ConnectorType;

static InstContent ContentOf(CInst& inst)
{
    InstContent content;
    content.Read(inst);
    return content;
}

TEST_F(Editing, AnOutputPortSoundsWithoutDevicesInTheFile)
{
    CInst& sine = Place(Kind::Sine);
    edit->Link(Number("0.05").Out(0), sine.In(0));
    edit->Link(sine.Out(0), Place(Kind::ModuleOutput).In(0));
    EXPECT_NEAR(Loudness(), 1, 0.01);
    EXPECT_EQ(LoadModuleFile(File(), GetComponentFactory()).synth->Root().Insts().size(), 3u);

    edit->Undo();
    EXPECT_EQ(Loudness(), 0);
    EXPECT_EQ(Root().Out(0).GetType(), Type::Template);
    edit->Redo();
    EXPECT_NEAR(Loudness(), 1, 0.01);
}

TEST_F(Editing, UndoPutsBackWhatALinkOverwroteAndKeepsWhatChangedSince)
{
    CInst &source = Number("1"), &held = Number("440.000031"), &knob = Number("5"), &power = Place(Kind::FloatPower);
    edit->Link(held.Out(0), power.In(1));
    edit->Link(source.Out(0), power.In(0));
    edit->Link(source.Out(0), held.In(0));
    knob.PropSetValues({"6"});
    edit->Undo();

    EXPECT_EQ(held.Out(0).GetFloat(held.NewTriggerId()), 440.000031f);
    EXPECT_FLOAT_EQ(power.Out(0).GetFloat(held.NewTriggerId()), 440.000031f);
    EXPECT_EQ(knob.PropGetValues().front(), "6");
}

TEST_F(Editing, CodeIsHeardOnceItDeclaresItsOutputAgainAndAsItWasAfterUndoAndRedo)
{
    CInst& code = Place(Kind::Code);
    TypeInto(code, "streamout out; out = 0.5;");
    edit->Link(code.Out(1), Place(Kind::ModuleOutput).In(0));
    TypeInto(code, "");
    Place(Kind::Float);
    TypeInto(code, "streamout out; out = 0.25;");
    EXPECT_EQ(Loudness(), 0.25f);
    for (const float level : {0.0f, 0.0f, 0.5f}) {
        edit->Undo();
        EXPECT_EQ(Loudness(), level);
    }
    while (edit->Redo()) {
    }
    EXPECT_EQ(Loudness(), 0.25f);
}

TEST_F(Editing, AParserHasItsRuleBackWhenADeletionIsUndoneAlsoInASynchronisedCopy)
{
    CInstCustom& module = *Place(Kind::Module).AsModule();
    CInst &parser = edit->Place(module, Kind::CustomParser, {}), &rule = edit->Place(module, Kind::RuleReal, {});
    edit->Link(edit->Place(module, Kind::String, {}).Out(0), parser.In(0));
    edit->Link(parser.Out(0), rule.In(0));
    CInst& copy = *edit->PasteSynchronised(Root(), {&module}, {60, 60}).front();
    edit->Delete({{&rule}});
    edit->Undo();
    for (const CInstCustom* each : {&module, copy.AsModule()}) {
        each->FindChildByKind(Kind::String)->PropSetValues({"1"});
        EXPECT_TRUE(each->FindChildByKind(Kind::CustomParser)->Out(1).GetBoolean(parser.NewTriggerId()));
    }
}

TEST_F(Editing, AParserKnowsATypedRuleAtOnceAlsoByUndo)
{
    CInst &parser = Place(Kind::CustomParser), &rule = Place(Kind::RuleString), &word = Place(Kind::String);
    edit->Link(parser.Out(0), rule.In(0));
    edit->Link(word.Out(0), rule.In(1));
    CInst& text = Place(Kind::String);
    edit->Link(text.Out(0), parser.In(0));
    const auto accepts = [&](const char* tried) {
        text.PropSetValues({tried});
        return parser.Out(1).GetBoolean(parser.NewTriggerId());
    };
    TypeInto(word, "go");
    EXPECT_TRUE(accepts("go"));
    TypeInto(word, "stop");
    EXPECT_TRUE(accepts("stop"));
    edit->Undo();
    EXPECT_TRUE(accepts("go"));
}

TEST_F(Editing, AReferenceFollowsTheNameAndTheInputsOfItsModuleAtOnceAlsoByUndo)
{
    CInst &pointer = Place(Kind::Pointer), &child = Place(Kind::Child), &reference = Place(Kind::Reference);
    CInst &name = Place(Kind::String), &module = Place(Kind::Module);
    edit->ChooseType(edit->Place(*module.AsModule(), Kind::ModuleInput, {}), Type::Float);
    edit->Link(pointer.Out(0), child.In(0));
    edit->Link(name.Out(0), child.In(1));
    edit->Link(child.Out(0), reference.In(0));
    TypeInto(name, "Echo");
    edit->SetLabelText(module, "Echo");
    EXPECT_EQ(reference.In(1).GetType(), Type::Float);
    TypeInto(name, "Reverb");
    EXPECT_EQ(reference.In(1).GetType(), Type::Template);
    edit->Undo();
    EXPECT_EQ(reference.In(1).GetType(), Type::Float);

    edit->ChooseType(edit->Place(*module.AsModule(), Kind::ModuleInput, {20, 20}), Type::Midi);
    ASSERT_EQ(reference.InputCount(), 3);
    EXPECT_EQ(reference.In(2).GetType(), Type::Midi);
}

TEST_F(Editing, AParameterComesBackWithTheValueThatTheProgramOfNowHas)
{
    CInst &manager = Place(Kind::PresetManager), &parameter = Place(Kind::VstParameter), &program = Number("0");
    edit->Link(Number("2").Out(0), manager.In(0));
    edit->Link(program.Out(0), manager.In(1));
    edit->Link(manager.Out(0), parameter.In(0));
    edit->Link(Number("0.25").Out(0), parameter.In(1));
    edit->Delete({{&parameter}});
    program.PropSetValues({"1"});
    edit->Undo();
    EXPECT_EQ(parameter.Out(0).GetFloat(0), 0);
    program.PropSetValues({"0"});
    EXPECT_EQ(parameter.Out(0).GetFloat(0), 0.25f);
}

TEST_F(Editing, UndoTakesBackTheEntryThatWasTypedAndNoneThatWasPlayedSince)
{
    const Recipe root(*synth);
    const auto manager = root.Add(Kind::PresetManager), array = root.Add(Kind::VstParameterArray);
    const auto program = root.Add(Kind::Int), index = root.Add(Kind::Int), value = root.Add(Kind::Float);
    root.Add(Kind::Int).Holding(2) >> manager["NPrgs"];
    program >> manager["Prog"];
    manager >> array;
    root.Add(Kind::Int).Holding(3) >> array[1];
    index >> array[2];
    value >> array[3];
    const auto entries = [&] { return *array->R2L_GetFloatArray(array->NewTriggerId(), 0); };
    const auto play = [&](const char* entry, const char* level) {
        index->PropSetValues({entry});
        value->PropSetValues({level});
    };
    TypeInto(*value, "0.25");
    play("1", "0.5");
    program->PropSetValues({"1"});
    play("2", "0.75");

    edit->Undo();
    EXPECT_EQ(entries(), FloatArray({0, 0, 0.75f}));
    program->PropSetValues({"0"});
    EXPECT_EQ(entries(), FloatArray({0, 0.5f, 0}));
    edit->Redo();
    EXPECT_EQ(entries(), FloatArray({0.25f, 0.5f, 0}));

    TypeInto(*index, "0");
    edit->Undo();
    value->PropSetValues({"1"});
    EXPECT_EQ(entries(), FloatArray({0.25f, 0.5f, 1}));
}

TEST_F(Editing, WhatTicksWhileAHandWorksIsNoPartOfItUnlessTheHandChangesThatToo)
{
    SimulatedTime time;
    CInst &counter = Place(Kind::Counter), &reset = Place(Kind::TriggerButton), &number = Number("1");
    edit->Link(Place(Kind::Ticker25).Out(0), counter.In(0));
    edit->Link(reset.Out(0), counter.In(1));
    CInst &manager = Place(Kind::PresetManager), &parameter = Place(Kind::VstParameter);
    edit->Link(Number("2").Out(0), manager.In(0));
    edit->Link(counter.Out(0), manager.In(1));
    edit->Link(manager.Out(0), parameter.In(0));
    edit->Link(Number("0.25").Out(0), parameter.In(1));
    const auto tick = [&](int times) { time.Advance(times * std::chrono::milliseconds(40)); };
    const auto count = [&] { return counter.R2L_GetInt(0, 0); };

    const Action* const last = edit->History().NextToUndo();
    {
        const auto held = edit->StartHandWork();
        tick(7);
    }
    EXPECT_EQ(parameter.Out(0).GetFloat(0), 0) << "in the next program";
    EXPECT_EQ(edit->History().NextToUndo(), last);
    {
        const auto held = edit->StartHandWork();
        tick(1);
        TypeInto(number, "7");
        tick(1);
    }
    tick(10);
    edit->Undo();
    EXPECT_EQ(number.PropGetValues().front(), "1");
    EXPECT_EQ(count(), 19);
    {
        const auto held = edit->StartHandWork();
        tick(1);
        Press(reset);
        tick(3);
    }
    EXPECT_EQ(count(), 3);
    edit->Undo();
    EXPECT_EQ(count(), 20);
}

TEST_F(Editing, AMoveInAModuleThatHasGoneOfItselfIsUndoneWithoutIt)
{
    CInstCustom& module = *Place(Kind::Module).AsModule();
    edit->Move({&edit->Place(module, Kind::Float, {10, 10})}, {3, 0});
    Root().Contents().DeleteInst(module); // as a properties panel does with its rows
    EXPECT_EQ(edit->Undo()->module, &Root());
    EXPECT_EQ(edit->Redo()->module, &Root());
}

TEST_F(Editing, WhatFollowsFromAnUndoIsUndoneByTheRedo)
{
    Place(Kind::ModuleGui);
    Place(Kind::ModulePropertiesGui);
    Root().Panels().ToggleEditPanel();
    const Bytes file = File();
    edit->Undo();
    EXPECT_TRUE(Root().Panels().Shows(PanelKind::Front));
    edit->Undo();
    edit->Redo();
    EXPECT_TRUE(Root().Panels().Shows(PanelKind::Front));
    edit->Redo();
    EXPECT_EQ(File(), file);
}

TEST_F(Editing, AModuleStaysWhereItIsPutWhateverItsOpenPropertiesHaveMoved)
{
    CInst& module = Place(Kind::Module, {5, 40});
    ModulePanels& panels = module.AsModule()->Panels();
    panels.EnableWiring(PanelKind::Properties);
    panels.ToggleEditPanel();
    TestView view;
    view.shown = module.AsModule();
    synth->SetView(&view);
    edit->Move({&module}, {65, 0});
    edit->Resize(module, {20, 3});

    panels.ToggleEditPanel();
    EXPECT_LT(module.GetPos().x, 70);
    const auto closed = [](CInst& copy) {
        copy.AsModule()->Panels().ToggleEditPanel();
        return copy.GetPos();
    };
    EXPECT_EQ(closed(*edit->Paste(Root(), MakeClipping({&module}), {5, 40}).front()), (Point{5, 40}));
    edit->Undo();
    edit->Move({&module}, {0, 1});
    panels.ToggleEditPanel();
    edit->Undo();
    EXPECT_EQ(module.GetPos(), (Point{70, 40}));

    panels.ToggleEditPanel();
    edit->Undo(); // of the size, and so the box is plain again
    EXPECT_FALSE(panels.Shows(PanelKind::Properties));
    EXPECT_EQ(module.GetPos(), (Point{70, 40}));

    panels.ToggleEditPanel();
    edit->Undo();
    panels.ToggleEditPanel();
    EXPECT_EQ(module.GetPos(), (Point{5, 40}));
    synth->SetView(nullptr);
}

TEST_F(Editing, SamplesAreNotCopiedAfterAnEditAndRecordingIsNoPartOfIt)
{
    CInst &buffer = Place(Kind::MemCreate), &size = Number("100000000");
    CInst &create = Place(Kind::TriggerButton), &clear = Place(Kind::TriggerButton);
    const auto samples = [&] { return buffer.R2L_GetMem(buffer.NewTriggerId(), 0); };
    edit->Link(size.Out(0), buffer.In(0));
    edit->Link(create.Out(0), buffer.In(1));
    edit->Link(Number("1").Out(0), buffer.In(3)); // for stereo
    Press(create);
    ASSERT_TRUE(samples());

    const std::clock_t start = std::clock();
    edit->Move({&size}, {1, 1});
    edit->Undo();
    ReadOut(Root(), {});
    EXPECT_LT(std::clock() - start, kASecondOfWork / 20);

    const StringArray before = size.PropGetValues();
    auto work = edit->StartHandWork();
    samples()->Data().back() = 7;
    size.PropSetValues({"8"});
    edit->OnEditFinished(size, before);
    work.reset();
    edit->Undo();
    EXPECT_EQ(samples()->Data().back(), 7);

    edit->Link(clear.Out(0), buffer.In(2));
    Press(clear);
    ASSERT_FALSE(samples());
    edit->Undo();
    ASSERT_TRUE(samples());
    EXPECT_EQ(samples()->Size(), 100'000'000);
    EXPECT_EQ(samples()->Channels(), CMem::kStereo);
    EXPECT_EQ(samples()->Data().back(), 7);
}

TEST_F(Editing, ALongArrayIsCopiedOnlyWhenItHasChangedAndComesBack)
{
    CInst &array = Place(Kind::FloatArray), &index = Number("100000"), &value = Number("7");
    edit->Link(value.Out(0), array.In(0));
    edit->Link(index.Out(0), array.In(1));
    edit->Link(value.Out(0), array.In(2));
    Press(value);
    const Bytes before = File();
    ASSERT_GT(before.size(), 400'000u);
    const InstContent content = ContentOf(array);
    EXPECT_LT(content.record.size(), 100u);
    edit->Move({&array}, {1, 1});
    EXPECT_TRUE(ContentOf(array) == content);
    edit->Undo();

    TypeInto(index, "200000");
    TypeInto(value, "8");
    ASSERT_GT(File().size(), 800'000u);
    edit->Undo(), edit->Undo();
    EXPECT_TRUE(File() == before);
}

TEST_F(Editing, AStoredPictureIsNotCopiedForAnEditAndComesBack)
{
    const ScratchFolder folder;
    std::vector<Colour> noise(128 * 128);
    std::ranges::generate(noise, [random = std::mt19937(1)]() mutable { return Colour{uint32_t(random())}; });
    WriteFile(folder / "noise.png", Image({128, 128}, noise).EncodePng());
    CInst &path = Place(Kind::String), &picture = Place(Kind::BitmapLoad), &held = Place(Kind::BitmapSampleAndHold);
    CInst& encoder = Place(Kind::String);
    TypeInto(path, folder / "noise.png");
    TypeInto(encoder, "png");
    edit->Link(path.Out(0), picture.In(0));
    edit->Link(encoder.Out(0), held.In(2));
    edit->Link(picture.Out(0), held.In(0));
    edit->Link(path.Out(0), held.In(1));
    picture.L2R_Trigger(picture.NewTriggerId(), 1);
    held.L2R_Trigger(held.NewTriggerId(), 1);
    const Bytes before = File();
    ASSERT_GT(before.size(), noise.size());
    EXPECT_LT(ContentOf(held).record.size(), 100u);

    picture.L2R_Trigger(picture.NewTriggerId(), 2);
    TypeInto(path, "none"); // so it samples no picture
    ASSERT_LT(File().size(), noise.size());
    edit->Undo();
    EXPECT_EQ(File(), before);
}

TEST_F(Editing, APaintedPictureFollowsItsColourBackAndOneThatIsNotSavedIsKept)
{
    const Recipe root(*synth);
    const auto colour = root.Add(Kind::Colour), other = root.Add(Kind::Colour), chosen = root.Add(Kind::ColourSwitch);
    const auto side = root.Add(Kind::Int).Holding(1), painted = root.Add(Kind::BitmapCreate);
    const auto box = root.Add(Kind::FilledRectangle), held = root.Add(Kind::BitmapSampleAndHold);
    side >> painted["W"];
    side >> painted["H"];
    side >> painted["Step"];
    colour >> painted["Create"];
    painted[1] >> box;
    root.Add(Kind::String).Holding("0,0,9,9") >> box["Area"];
    colour >> box["Colour"];
    painted >> held;
    root.Add(Kind::String).Holding("none") >> held["Enc"];
    colour >> chosen;
    other >> chosen[1];
    const auto pixel = [](const Ingredient& picture) {
        return picture->R2L_GetBitmap(picture->NewTriggerId(), 0)->Pixel(0, 0).argb;
    };
    TypeInto(*colour, "(255:255:0:0)");
    held->L2R_Trigger(held->NewTriggerId(), 1);
    TypeInto(*other, "(255:0:255:0)");
    TypeInto(*colour, "(255:0:0:255)");
    edit->Undo();
    EXPECT_EQ(pixel(painted), 0xFFFF0000);
    EXPECT_EQ(pixel(held), 0xFFFF0000);
    EXPECT_EQ(chosen->R2L_GetColor(chosen->NewTriggerId(), 0)->argb, 0xFF00FF00);
}

TEST_F(Editing, UndoGivesNoOrdersButWorksOutWhatFollowsFromAValue)
{
    const ScratchFolder folder;
    const std::string file = folder / "saved.txt";
    CInst &path = Place(Kind::String), &saver = Place(Kind::TextSave), &held = Place(Kind::FloatSampleAndHold);
    CInst &source = Number("1"), &between = Place(Kind::FloatToTrigger);
    TypeInto(path, file);
    edit->Link(path.Out(0), saver.In(1));
    edit->Link(source.Out(0), held.In(0));
    edit->Link(source.Out(0), held.In(1));
    Press(source);
    edit->Link(between.Out(0), saver.In(2));
    edit->Link(source.Out(0), between.In(0));
    TypeInto(source, "2");
    ASSERT_TRUE(std::filesystem::remove(file));

    edit->Undo();
    EXPECT_EQ(held.Out(0).GetFloat(held.NewTriggerId()), 1);
    EXPECT_FALSE(std::filesystem::remove(file)) << "by a value";
    edit->Undo();
    edit->Redo();
    EXPECT_FALSE(std::filesystem::remove(file)) << "by a link";
    TypeInto(source, "3");
    EXPECT_TRUE(std::filesystem::remove(file));
}

TEST_F(Editing, ARefusedEditSaysWhyAndChangesNothing)
{
    CInst &sine = Place(Kind::Sine), &box = Number("1"), &edge = Place(Kind::Float, {250, 40});
    CInst& wide = Place(Kind::Float, {230, 40});
    edit->Link(box.Out(0), sine.In(0));
    const Bytes clipping = MakeClipping({&sine, &box});
    while (Root().Insts().size() < 254)
        Root().AddInst(Kind::FloatAdd, {});
    const Bytes file = File();

    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { edit->Link(sine.Out(0), box.In(0)); }, "Stream can't be linked to Float"},
        {[&] { edit->Link(box.Out(0), sine.In(0)); }, "linked already"},
        {[&] {
             edit->Move({&sine, &edge}, {6, 0});
         },
         "256 squares"},
        {[&] {
             edit->Resize(wide, {40, 2});
         },
         "256 squares"},
        {[&] { edit->Paste(Root(), clipping, {}); }, "255 components"},
        {[&] { edit->Bend(*box.Out(0).Links()[0], std::vector<Point>(256)); }, "255 times"},
        {[&] { Place(Kind::ToParentGui); }, "schematic itself none"},
    };
    for (const auto& [step, reason] : cases) {
        EXPECT_THAT(step, testing::ThrowsMessage<Refusal>(testing::HasSubstr(reason)));
        EXPECT_TRUE(File() == file) << reason;
    }
    EXPECT_EQ(edit->History().NextToUndo()->GetName(), "Link");
}

TEST_F(Editing, AModuleMadeOfASelectionDoesWhatTheSelectionDid)
{
    const Recipe root(*synth);
    const auto text = [&](const char* held, int row) { return root.Add(Kind::String, {4, row}).Holding(held); };
    const auto a = text("a", 4), b = text("b", 8), c = text("c", 12), joined = text("", 16), result = text("", 20);
    b >> joined, a >> joined, c >> joined;
    joined >> result, a >> result;
    c >> text("", 24);
    CLink& aside = *c->Out(0).Links().back();
    aside.BendPoints().Add({20, 30});
    const Bytes before = File();

    CInstCustom& module = edit->MakeModule({&*a, &*joined});
    EXPECT_EQ(std::pair(module.InputCount(), module.OutputCount()), std::pair(2, 2));
    EXPECT_THAT(aside.BendPoints().All(), testing::ElementsAre(Point{20, 30}));
    b.Holding("B");
    EXPECT_EQ(result->PropGetValues().front(), "Baca");
    b.Holding("b");
    edit->Undo();
    EXPECT_TRUE(File() == before);
}

TEST_F(Editing, AModuleMadeOfAnySelectionCutsNoWirelessLink)
{
    const Recipe root(*synth), ear = root.Module(), relay = root.Module(), beacon = root.Module();
    root.WirelessOut(Type::Float, {}, "a");
    root.WirelessOut(Type::Float, {}, "b");
    const auto deaf = root.WirelessIn(Type::Float, {}, "a");
    beacon.Add(Kind::ModuleWirelessOutput, {}, "b").Typed(Type::Float);
    beacon.WirelessIn(Type::Float, {}, "a");
    relay.WirelessOut(Type::Float, {}, "a");
    relay.Add(Kind::ModuleWirelessOutput, {}, "a").Typed(Type::Float);
    relay.Add(Kind::ModulePropertiesGui) >> relay.WirelessOut(Type::View, {}, "Properties");
    relay.Add(Kind::Float)->PropToggle();
    for (const Recipe& module : {ear, relay, relay.Module()})
        for (const char* channel : {"a", "b"})
            module.WirelessIn(Type::Float, {}, channel);
    root.Finish();
    const auto wirelessLinks = [&] {
        std::set<std::pair<CInst*, CInst*>> ends;
        for (CInstWirelessOut* out : WirelessOutputsOf(*synth).Members())
            for (CInstWirelessIn* in : out->MatchedIns())
                ends.emplace(out, in);
        return ends;
    };

    const auto before = wirelessLinks();
    for (CInstCustom* module : {&*root, &*relay}) {
        const InstList all = Pointers(module->Insts());
        for (unsigned selection = 1; selection < 1u << all.size(); ++selection) {
            InstList selected = all;
            std::erase_if(selected, [&](CInst* inst) { return !(selection >> inst->GetIndexInParent() & 1); });
            try {
                edit->MakeModule(selected);
            } catch (const Refusal&) { // none of them can go
                continue;
            }
            ASSERT_TRUE(std::ranges::includes(wirelessLinks(), before))
                << selection << " in " << module->Insts().size();
            edit->Undo();
        }
    }
    edit->MakeModule({&*deaf});
    EXPECT_TRUE(deaf.As<CInstWirelessIn>().IsConnected()) << "from below, to the outputs that were beside it";
    edit->Undo();
    edit->MakeModule(Pointers(root->Insts()));
    EXPECT_EQ(root->Insts().size(), 1) << "what only sends to each other goes together";
}

TEST_F(Editing, AModuleIsMadeAlikeInCopiesThatHearDifferentWirelessOutputs)
{
    const Recipe root(*synth), around = root.Module(), first = around.Module();
    around.WirelessOut(Type::Float, {}, "a");
    first.WirelessOut(Type::Float, {}, "a");
    const auto in = first.WirelessIn(Type::Float, {}, "a"), sum = first.Add(Kind::FloatAdd);
    root.Finish();
    const CInstCustom& second = *edit->PasteSynchronised(Root(), {&*first}, {40, 4}).front()->AsModule();
    edit->MakeModule({&*in, &*sum});
    EXPECT_EQ(first->Insts().size(), second.Insts().size());
}

TEST_F(Editing, TheInputsOfANewModuleAreNamedAfterTheirSourcesOrWhereOneHasSeveralAfterTheirTargets)
{
    CInst &parts = Place(Kind::ColourToInt), &blue = Number("255"), &colour = Place(Kind::IntToColour);
    parts.SetLabel("Parts");
    blue.SetLabel("More blue");
    for (const int part : {0, 1, 2})
        edit->Link(parts.Out(part), colour.In(part));
    edit->Link(blue.Out(0), colour.In(3));
    const CInstCustom& module = edit->MakeModule({&colour});
    for (int in = 0; const char* name : {"A", "R", "G", "More blue"})
        EXPECT_EQ(LabelOf(module.In(in++)), name);
}

TEST_F(Editing, ANewPanelCanBeSeenAndSoCanAModuleMadeAroundIt)
{
    auto& panel = dynamic_cast<CInstModStart&>(Place(Kind::ModuleGui));
    EXPECT_EQ(panel.GetArea().GetSize(), kFirstPanel.GetSize());
    edit->MakeModule({&panel});
    EXPECT_EQ(panel.GetArea().GetSize(), kFirstPanel.GetSize());
}

TEST_F(Editing, WhatGoesIntoAModuleWorksOutItsValueFromTheInputsThatStayOutside)
{
    CInst &power = Place(Kind::FloatPower), &sum = Place(Kind::FloatAdd);
    edit->Link(Number("3").Out(0), power.In(0));
    edit->Link(Number("2").Out(0), power.In(1));
    edit->Link(power.Out(0), sum.In(0));
    edit->MakeModule({&power});
    EXPECT_EQ(sum.Out(0).GetFloat(sum.NewTriggerId()), 8);
}

TEST_F(Editing, NothingIsReadFromHalfTheLinksThatAModuleBringsWithIt)
{
    const Recipe root(*synth);
    const auto product = root.Add(Kind::IntMult), counter = root.Add(Kind::CounterAdvanced);
    root.Add(Kind::Int).Holding(4) >> product[0];
    root.Add(Kind::Int).Holding(4) >> product[1];
    root.Add(Kind::Int).Holding(9) >> counter["Start"];
    product >> counter["Max"];
    counter->L2R_Trigger(counter->NewTriggerId(), 1); // it starts at 9
    const Bytes record = ContentOf(*counter).record;
    edit->MakeModule({&*product});
    EXPECT_EQ(ContentOf(*counter).record, record);
    edit->Undo();
    EXPECT_EQ(ContentOf(*counter).record, record);
}

TEST_F(Editing, WhatGoesIntoAModuleKeepsWhatItHasHeard)
{
    CInst &port = Place(Kind::ModuleInput), &wheel = Place(Kind::MidiPitchBend), &box = Place(Kind::Float);
    edit->Link(port.Out(0), wheel.In(0));
    edit->Link(wheel.Out(0), box.In(0));
    synth->Service<SynthMidi>().SendFromKeyboard({MidiMessage::kPitchBend, 1, 0, 100});
    const std::function<void()> edits[] = {[&] { edit->MakeModule({&wheel}); }, [&] { edit->Undo(); },
                                           [&] { edit->Redo(); }};
    for (const auto& change : edits) {
        change();
        EXPECT_EQ(wheel.Out(0).GetInt(wheel.NewTriggerId()), 12'800);
    }
}

TEST_F(Editing, APastedBoxShowsWhatTheLinksOfTheCopyGive)
{
    CInst &three = Number("3"), &sum = Place(Kind::FloatAdd), &box = Place(Kind::Float);
    edit->Link(three.Out(0), sum.In(0));
    edit->Link(Number("4").Out(0), sum.In(1));
    edit->Link(sum.Out(0), box.In(0));
    edit->Link(Number("5").Out(0), box.In(0));
    const Recipe module = Recipe(*synth).Module();
    const auto port = module.Input(Type::Float), inner = port >> module.Add(Kind::Float);
    edit->Link(three.Out(0), module->In(0));

    const auto shownByCopy = [&](const InstList& originals) {
        return edit->Paste(Root(), MakeClipping(originals), {20, 20}).back()->PropGetValues().front();
    };
    EXPECT_EQ(shownByCopy({&three, &sum, &box}), "3");
    EXPECT_EQ(box.PropGetValues().front(), "12");
    EXPECT_EQ(inner->PropGetValues().front(), "3");
    EXPECT_EQ(shownByCopy({&*port, &*inner}), "0");
}

TEST_F(Editing, AWirelessLinkThatComesOrGoesTellsOfItsValueAndTriggersNothing)
{
    const Recipe root(*synth), module = root.Module();
    const auto level = root.Add(Kind::Float).Holding("2"), out = level >> root.WirelessOut(Type::Float, {}, "level");
    const auto in = module.WirelessIn(Type::Float, {}, "level"), box = in >> module.Add(Kind::Float);
    const auto counter = in >> module.Add(Kind::Counter), sine = root.Add(Kind::Sine);
    sine >> root.WirelessOut(Type::Stream, {}, "sound");
    module.WirelessIn(Type::Stream, {}, "sound") >> module.Add(Kind::PolyToMono);
    root.Finish();
    const auto shown = [&] { return box->PropGetValues().front(); };

    CInst& copy = *edit->Paste(Root(), MakeClipping({&*level, &*out}), {60, 60}).back();
    EXPECT_EQ(shown(), "4");
    edit->SetLabelText(copy, "another");
    EXPECT_EQ(shown(), "2");
    const InstList outOfReach = edit->Paste(Root(), MakeClipping({&*in, &*box}), {80, 60});
    EXPECT_EQ(outOfReach.back()->PropGetValues().front(), "0");
    edit->Delete({{&*out}});
    EXPECT_EQ(shown(), "0");
    edit->Undo();
    EXPECT_EQ(shown(), "2");
    edit->Redo();
    EXPECT_EQ(shown(), "0");
    EXPECT_EQ(counter->Out(0).GetInt(synth->NewTriggerId()), 0);

    EXPECT_EQ(sine->Out(0).GetType(), Type::Poly);
    edit->Delete({{&*module}});
    EXPECT_EQ(sine->Out(0).GetType(), Type::Stream);
}

TEST_F(Editing, ATypedTextOpensAsItWasSavedThoughALoadTriggersWhatIsLinkedToIt)
{
    constexpr int kSuccess = 1, kSort = 1;
    CInst &matrix = Place(Kind::ColourMatrix), &text = Place(Kind::String), &list = Place(Kind::IndexSelector);
    edit->Link(matrix.Out(kSuccess), list.In(kSort)); // from here the text is asked before its own trigger has come
    edit->Link(matrix.Out(kSuccess), text.In(0));
    edit->Link(text.Out(0), list.In(0));
    TypeInto(text, "one,two");
    const LoadedModule opened = LoadModuleFile(File(), GetComponentFactory());
    EXPECT_EQ(opened.synth->Root().Insts()[1]->PropGetValues(), StringArray{"one,two"});
}

TEST_F(Editing, AnOptionStaysChosenWhenUndoBringsItsListBack)
{
    constexpr int kSort = 1, kName = 1;
    CInst &text = Place(Kind::String), &sort = Place(Kind::Boolean), &list = Place(Kind::IndexSelector);
    edit->Link(text.Out(0), list.In(0));
    edit->Link(sort.Out(0), list.In(kSort));
    TypeInto(text, "sine,saw,off");
    TypeInto(sort, "True"); // from the next text on
    for (const bool isDeleted : {true, false}) {
        isDeleted ? edit->Delete({{&text}}) : TypeInto(text, "pulse,noise");
        edit->Undo();
        EXPECT_EQ(list.Out(kName).GetString(synth->NewTriggerId()), "sine") << isDeleted;
    }
}

TEST_F(Editing, UndoBringsBackTheFileThatWasChosenBefore)
{
    CInst& dialog = Place(Kind::FileDialog);
    TypeInto(dialog, "kick.wav");
    TypeInto(dialog, "snare.wav");
    edit->Undo();
    EXPECT_EQ(dialog.Out(0).GetString(synth->NewTriggerId()), "kick.wav");
}

TEST_F(Editing, UndoLeadsALinkBackAlsoFromAConnectorThatIsThereOnlyForIt)
{
    CInst &code = Place(Kind::Code), &sum = Place(Kind::StreamAdd);
    TypeInto(code, "streamout b; b = 1;");
    edit->Link(*code.Outputs().back(), sum.In(0));
    TypeInto(code, "");
    edit->Replug(*sum.In(0).Links().front(), sum.In(1));
    edit->Undo();
    EXPECT_TRUE(sum.In(0).IsLinked());
    edit->Redo();
    EXPECT_TRUE(sum.In(1).IsLinked());
}

TEST_F(Editing, SynchronisedCopiesShareEditsButNotTheirPlaces)
{
    CInstCustom& first = edit->MakeModule({&Number("1")});
    CInstCustom& second = *edit->PasteSynchronised(Root(), {&first}, {40, 4}).front()->AsModule();
    CInstCustom& plain = *edit->Paste(Root(), MakeClipping({&first}), {80, 4}).front()->AsModule();

    CInst& port = edit->Place(second, Kind::ModuleOutput, {40, 4});
    edit->Link(second.Insts()[0]->Out(0), port.In(0));
    TypeInto(*second.Insts()[0], "7");
    edit->Move({&second}, {0, 10});
    ASSERT_EQ(first.OutputCount(), 1);
    EXPECT_EQ(first.Out(0).GetFloat(first.NewTriggerId()), 7);
    EXPECT_NE(first.GetPos().y, second.GetPos().y);
    EXPECT_EQ(plain.OutputCount(), 0);

    first.Flags().syncSuspended = true;
    edit->Place(first, Kind::Sine, {});
    first.Flags().syncSuspended = false;
    edit->Place(second, Kind::Float, {});
    EXPECT_FALSE(first.IsSynced());
}

/// Of the controls on the schematic's panel.
std::vector<PointF> CornersOn(CInstCustom& root)
{
    std::vector<PointF> corners;
    for (const CInstGuiObject* view : ControlsOn(*root.Panels().Current()))
        corners.push_back(view->GetGuiArea().TopLeft());
    return corners;
}

TEST_F(Editing, APastedControlStandsBesideTheOthersOnThePanel)
{
    CInstCustom& control = *Place(Kind::Module).AsModule();
    control.Panels().EnableWiring(PanelKind::Front);
    const Bytes neverLaidOut = MakeClipping({&control});
    Root().Panels().EnableWiring(PanelKind::Front);
    control.Panels().Current()->MoveViewBy({1, 1});
    edit->Paste(Root(), neverLaidOut, {40, 10});
    edit->PasteSynchronised(Root(), {&control}, {70, 10});
    EXPECT_THAT(CornersOn(Root()), testing::UnorderedElementsAre(PointF{1, 1}, PointF{3, 1}, PointF{5, 1}));
}

TEST_F(Editing, ControlsPartWhenTheirPanelGetsItsFirstWirelessOutput)
{
    for (int x : {10, 40})
        edit->Place(Root(), Kind::Module, {x, 10}).AsModule()->Panels().EnableWiring(PanelKind::Front);
    CInst &panel = Place(Kind::ModuleGui), &out = Place(Kind::WirelessOutput), &other = Place(Kind::WirelessOutput);
    edit->SetLabelText(other, "without controls");
    edit->Link(panel.Out(0), other.In(0));
    edit->Replug(*other.In(0).Links().front(), out.In(0));
    EXPECT_THAT(CornersOn(Root()), testing::UnorderedElementsAre(PointF{1, 1}, PointF{3, 1}));

    for (CInstGuiObject* control : ControlsOn(*Root().Panels().Current()))
        control->MoveViewBy(PointF{0, 4} - control->GetGuiArea().TopLeft());
    edit->Delete({{&out}});
    edit->Link(panel.Out(0), Place(Kind::WirelessOutput).In(0));
    EXPECT_THAT(CornersOn(Root()), testing::ElementsAre(PointF{0, 4}, PointF{0, 4})) << "as they were laid out";
}

TEST_F(Editing, ControlsPartWhenAPastedPanelOrTheirOwnWirelessInputsShowThem)
{
    const auto addControl = [&](int x) {
        CInstCustom& control = *Place(Kind::Module, {x, 10}).AsModule();
        CInst &in = edit->Place(control, Kind::WirelessInput, {}), &gui = edit->Place(control, Kind::ModuleGui, {});
        edit->Link(in.Out(0), gui.In(0));
    };
    CInst &panel = Place(Kind::ModuleGui), &out = Place(Kind::WirelessOutput);
    edit->Link(panel.Out(0), out.In(0));
    const Bytes wiring = MakeClipping({&panel, &out});
    edit->Delete({{&panel, &out}});
    addControl(10), addControl(40);
    edit->Paste(Root(), wiring, {10, 40});
    EXPECT_THAT(CornersOn(Root()), testing::UnorderedElementsAre(PointF{1, 1}, PointF{3, 1}));
    addControl(70);
    EXPECT_THAT(CornersOn(Root()), testing::UnorderedElementsAre(PointF{1, 1}, PointF{3, 1}, PointF{5, 1}));
}

TEST_F(Editing, AControlStaysWhereItWasLaidOutWhenThePanelOfAModuleAroundItJoinsIt)
{
    Root().Panels().EnableWiring(PanelKind::Front);
    CInstCustom& module = *Place(Kind::Module).AsModule();
    ModulePanels& control = edit->Place(module, Kind::Module, {10, 10}).AsModule()->Panels();
    control.EnableWiring(PanelKind::Front);
    control.Current()->MoveViewBy({5, 5});
    CInst &in = edit->Place(module, Kind::WirelessInput, {}), &gui = edit->Place(module, Kind::ModuleGui, {});
    edit->Link(in.Out(0), gui.In(0));
    EXPECT_THAT(CornersOn(Root()), testing::UnorderedElementsAre(PointF{5, 5}, PointF{1, 1}));
}

TEST_F(Editing, APanelThatIsPastedWithItsControlsIsLaidOutAsItWas)
{
    CInst &panel = Place(Kind::ModuleGui), &out = Place(Kind::WirelessOutput), &control = Place(Kind::Module);
    edit->Link(panel.Out(0), out.In(0));
    control.AsModule()->Panels().EnableWiring(PanelKind::Front);
    CInstCustom& copy = *Place(Kind::Module).AsModule();
    edit->Paste(copy, MakeClipping({&panel, &out, &control}), {});
    EXPECT_THAT(CornersOn(copy), testing::ElementsAre(PointF{0, 0}));
}

TEST_F(Editing, ABoxThatGrowsWithItsPanelOrPastedPortsCoversNoNeighbour)
{
    CInstCustom &box = *Place(Kind::Module).AsModule(), &wide = *Place(Kind::Module, {10, 40}).AsModule();
    for (CInstCustom* module : {&box, &wide})
        module->Panels().EnableWiring(PanelKind::Front);
    wide.Panels().Current()->SetSize({30, 3});
    const Rect pins = box.GetRect(1); // those of both neighbours lie on them
    const CInst &left = Place(Kind::Sine, {pins.x - 6, 10}), &right = Place(Kind::Sine, {pins.Right(), 10});
    edit->Paste(box, MakeClipping({&wide}), {10, 10});
    EXPECT_TRUE(right.GetRect(1).Intersected(box.GetRect(1)).IsEmpty());
    EXPECT_EQ(left.GetPos().y, 10);

    InstList ports;
    for (int y = 4; y < 40; y += 4)
        ports.push_back(&edit->Place(wide, Kind::ModuleInput, {4, y}));
    const CInst& below = Place(Kind::Sine, {10, box.GetRect(1).Bottom()});
    edit->Paste(box, MakeClipping(ports), {10, 10});
    EXPECT_TRUE(below.GetRect(1).Intersected(box.GetRect(1)).IsEmpty());
}

TEST_F(Editing, ABoxThatGrowsWhereThePaperEndsToTheRightStillCoversNothingBelowIt)
{
    CInstCustom &box = *Place(Kind::Module, {200, 10}).AsModule(), &large = *Place(Kind::Module).AsModule();
    for (CInstCustom* module : {&box, &large})
        module->Panels().EnableWiring(PanelKind::Front);
    large.Panels().Current()->SetSize({50, 20});
    const CInst &right = Place(Kind::Sine, {240, 10}), &below = Place(Kind::Sine, {200, 24});
    edit->Paste(box, MakeClipping({&large}), {10, 10});
    EXPECT_EQ(right.GetPos(), (Point{240, 10}));
    EXPECT_TRUE(below.GetRect(1).Intersected(box.GetRect(1)).IsEmpty());
}

TEST_F(Editing, APastedKnobStaysOnTheBackgroundThatIsPastedWithIt)
{
    Root().Panels().EnableWiring(PanelKind::Front);
    CInstCustom& group = *Place(Kind::Module).AsModule();
    CInst* knob = nullptr;
    for (const RectF area : {RectF{1, 1, 10, 10}, {4, 4, 2, 2}}) {
        knob = &edit->Place(group, Kind::Module, {10, 10});
        knob->AsModule()->Panels().EnableWiring(PanelKind::Front);
        knob->AsModule()->Panels().Current()->SetSize(area.GetSize());
        knob->AsModule()->Panels().Current()->MoveViewBy(area.TopLeft());
    }
    edit->Paste(Root(), MakeClipping({&group}), {70, 10});
    edit->Paste(group, MakeClipping({knob}), {40, 10});
    EXPECT_THAT(CornersOn(Root()),
                testing::UnorderedElementsAre(PointF{1, 1}, PointF{4, 4}, PointF{11, 1}, PointF{14, 4}, PointF{21, 4}));
}

TEST_F(Editing, AModuleInACopyOfWhatItHoldsIsNotSynchronised)
{
    CInstCustom &inner = edit->MakeModule({&Number("1")}), &outer = edit->MakeModule({&inner});
    CInstCustom& copy = *edit->PasteSynchronised(Root(), {&inner}, {40, 40}).front()->AsModule();
    EXPECT_FALSE(edit->PasteSynchronised(copy, {&outer}, {20, 20}).front()->AsModule()->IsSynced());
    EXPECT_TRUE(inner.IsSynced() && copy.IsSynced());
}

TEST_F(Editing, AModulePastedIntoItselfIsSynchronisedInNoCopyOfWhatIsAround)
{
    CInstCustom &inner = edit->MakeModule({&Number("1")}), &outer = edit->MakeModule({&inner});
    CInstCustom& copy = *edit->PasteSynchronised(Root(), {&outer}, {40, 40}).front()->AsModule();
    edit->PasteSynchronised(inner, {&inner}, {20, 20});
    for (CInstCustom* module : {&outer, &copy})
        EXPECT_FALSE(module->Insts().front()->AsModule()->Insts().back()->AsModule()->IsSynced());
}

TEST_F(Editing, CopiesThatArePastedAtTheSameSpotAllStayInSight)
{
    CInst &low = Place(Kind::Sine, {10, 30}), &right = Place(Kind::Sine, {30, 10}); // none is in their corner
    const Bytes clipping = MakeClipping({&low, &right});
    for (const Point at : {Point{50, 50}, {50, 255}, {255, 255}}) // also where the paper ends
        for (int copy = 0; copy < 3; ++copy)
            edit->Paste(Root(), clipping, at);
    std::set<std::pair<int, int>> places;
    for (const auto& inst : Root().Insts())
        places.emplace(inst->GetPos().x, inst->GetPos().y);
    EXPECT_EQ(places.size(), 20u);
}

TEST_F(Editing, ADamagedClippingIsRefusedOrPastedAndLeavesNothingBehind)
{
    CInst& sine = Place(Kind::Sine);
    edit->Link(Number("1").Out(0), sine.In(0));
    CInstCustom& module = edit->MakeModule({&sine});
    const Bytes clipping = MakeClipping(Pointers(Root().Insts())), file = File();
    for (size_t at = 0; at < clipping.size(); ++at) {
        Bytes damaged = clipping;
        damaged[at] ^= 0x81;
        Bytes ended(clipping.begin(), clipping.begin() + at); // once as one without components
        ended.resize(at + 3);
        for (const ByteSpan bytes : {ByteSpan(damaged), ByteSpan(clipping).first(at), ByteSpan(ended)}) {
            try {
                edit->Paste(module, bytes, {4, 4});
                edit->Undo();
            } catch (const Refusal&) {
            }
            ASSERT_TRUE(File() == file) << at;
        }
    }
    TakeMessages();
}

TEST_F(Editing, MovingAndTypingANumberLeaveAHeldNoteAlone)
{
    OpenSynth();
    CInst& box = Number("1", {200, 200});
    edit->Undo(); // what could have been redone is dropped by the next edit
    synth->Service<SynthMidi>().SendFromKeyboard({MidiMessage::kNoteOn, 1, 60, 100});
    ASSERT_GT(Loudness(), 0.01);

    edit->Move(Pointers(Root().Insts()), {1, 1});
    edit->Move({Root().InPorts().front()}, {0, 50});
    TypeInto(box, "2");
    edit->SetLabelText(box, "Two");
    edit->Undo(), edit->Undo(), edit->Redo();
    edit->Delete({{&box}});
    for (int tenth = 0; tenth < 5; ++tenth)
        EXPECT_GT(Loudness(), 0.01);

    edit->Delete({{Root().InPorts().front()}}); // so no key can come up any more
    for (int tenths = 0; tenths < 100; ++tenths)
        Loudness();
    EXPECT_LT(Loudness(), 0.001);
}

TEST_F(Editing, ASoundThatAHostHasTurnedSinceItWasChosenReturnsWithIt)
{
    OpenSynth();
    const auto find = [&](Kind kind) {
        CInst* found = nullptr;
        Root().ForEachModule([&](CInstCustom& module) { found = found ? found : module.FindChildByKind(kind); });
        return found;
    };
    CInst& list = *find(Kind::DropListControl);
    auto& knob = static_cast<CInstPresetBase&>(*find(Kind::VstParameter));
    const int index = knob.GetParamIndex();
    const float usual = knob.GetParamValue(index);
    TypeInto(list, "2");
    knob.SetParamValue(index, 0.125f);
    edit->Undo();
    EXPECT_EQ(knob.GetParamValue(index), usual);
    edit->Redo();
    EXPECT_EQ(knob.GetParamValue(index), 0.125f);
    TypeInto(list, "1");
    TypeInto(list, "2");
    EXPECT_EQ(knob.GetParamValue(index), 0.125f);
}

TEST_F(Editing, DeletingAnythingOfTheSynthIsUndoneByteForByte)
{
    OpenSynth();
    const Bytes file = File();
    InstList all;
    Root().ForEachModule(
        [&](CInstCustom& module) { std::ranges::copy(Pointers(module.Insts()), std::back_inserter(all)); });
    std::ranges::shuffle(all, std::mt19937(1));
    for (CInst* inst : all | std::views::take(CountFromEnvironment("DELETIONS", 6))) {
        edit->Delete({{inst}});
        edit->Undo();
        ASSERT_TRUE(File() == file) << inst->GetName() << " in " << inst->GetParent()->GetLabel();
    }
}
