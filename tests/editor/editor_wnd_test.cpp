// The editor's gestures, by the events that its window would get.
#include "editor/editing/clipping.h"
#include "editor/editing/panel_places.h"
#include "editor/window/editor_commands.h"
#include "editor/window/editor_wnd.h"
#include "engine/offline/offline_hardware.h"
#include "model/bases/option_selector.h"
#include "model/editing/user_edit.h"
#include "model/messages/draw_request.h"
#include "model/panel/left_button.h"
#include "model/panel/module_gui.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "platform/threads/timer.h"
#include "platform/window/clipboard.h"
#include "support/fixtures.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/screen/pictures.h"
#include "support/screen/typist.h"

#include <gmock/gmock.h>

namespace {

int CountOverlaps(const CInstCustom& module)
{
    int overlaps = 0;
    for (const auto& one : module.Insts())
        for (const auto& other : module.Insts())
            overlaps += one < other && !one->GetRect(1).Intersected(other->GetRect(1)).IsEmpty();
    return overlaps;
}

class Gestures : public SchematicTest {
protected:
    Point Pixel(PointF at)
    {
        const bool onPanel = editor.GetFace() != EditorWnd::Face::Schematic;
        return Rounded((onPanel ? editor.Panel().GetViewport() : editor.Schematic().GetViewport()).ToPixels(at));
    }
    void Send(MouseAction action, PointF at) { editor.OnMouse({action, Pixel(at)}); }
    static PointF At(const Connector& pin) { return ToPointF(pin.GetPos()); }

    void Hold(PointF from, PointF to)
    {
        Send(MouseAction::LeftDown, from);
        Send(MouseAction::Move, to);
        editor.GetWindow().GetPicture();
    }

    void Pull(PointF from, PointF to)
    {
        Hold(from, to);
        Send(MouseAction::LeftUp, to);
    }

    void Key(int key, Modifiers modifiers = {}, char character = 0)
    {
        editor.OnKey({.virtualKey = key, .modifiers = modifiers, .character = character});
    }

    /// Of the stage: those that would be others if all were drawn afresh.
    int CountStalePixels()
    {
        const Image shown = Magnified(editor.GetWindow().GetPicture());
        editor.RedrawAll();
        const Image afresh = Magnified(editor.GetWindow().GetPicture());
        const Point start = editor.GetStage().TopLeft();
        int stale = 0;
        for (int y = start.y; y < afresh.Height(); ++y)
            for (int x = start.x; x < afresh.Width(); ++x)
                stale += std::abs(shown.Pixel(x, y).Green() - afresh.Pixel(x, y).Green()) > 24;
        return stale;
    }

    OfflineHardware hardware{{}};
    HardwareScope scope{hardware};
    const Ingredient box = root.Add(Kind::Float, {4, 10}), sine = root.Add(Kind::Sine, {40, 10});
    CSchematicModifier modifier{synth};
    EditorWnd editor{modifier};
};

} // namespace

TEST_F(Gestures, TheStatusLineSaysWhatIsWrongWithCodeWhileItIsTyped)
{
    const auto code = root.Add(Kind::Code, {10, 20}).Holding("streamout b; b = 1;");
    code->PropStartEdit();
    EXPECT_EQ(editor.GetWarning(), "");
    Type(editor.GetWindow(), "x");
    EXPECT_THAT(editor.GetWarning(), testing::StartsWith("line 1: \"xstreamout\" isn't declared"));
    Type(editor.GetWindow(), kEscapeKey);
    EXPECT_EQ(editor.GetWarning(), "");
}

TEST_F(Gestures, LinkFromEitherEndReplugBendAndUnlink)
{
    Pull(At(sine->In(0)), At(box->Out(0)) + PointF{1.5f, 0});
    ASSERT_TRUE(sine->In(0).IsLinked());

    const auto arrowHead = [&](const Connector& in) {
        const PointF way = At(box->Out(0)) - At(in);
        return At(in) + way * (2 / Length(way));
    };
    Pull(arrowHead(sine->In(0)), At(sine->In(1)));
    ASSERT_TRUE(!sine->In(0).IsLinked() && sine->In(1).IsLinked());

    const CLink& link = *sine->In(1).Links().front();
    Pull((At(box->Out(0)) + At(sine->In(1))) / 2, {28, 30});
    EXPECT_THAT(link.BendPoints().All(), testing::ElementsAre(Point{28, 30}));
    Send(MouseAction::LeftDoubleClick, {28, 30});
    Send(MouseAction::LeftUp, {28, 30});
    EXPECT_EQ(link.BendPoints().GetCount(), 0);

    Pull(arrowHead(sine->In(1)), {60, 40});
    EXPECT_FALSE(box->Out(0).IsLinked());

    const Recipe below = root.Module({20, 30});
    below.Input(ConnectorType::Float, {4, 4}, "");
    modifier.Link(box->Out(0), below->In(0));
    Pull(arrowHead(below->In(0)), {60, 40});
    EXPECT_FALSE(box->Out(0).IsLinked()) << "though it came down beside the module's pin";
}

TEST_F(Gestures, ARefusalSaysWhyAndEscapeCancels)
{
    Pull(At(sine->Out(0)), At(box->In(0)));
    EXPECT_THAT(editor.GetWarning(), testing::StartsWith("Stream can't be linked to Float"));

    Hold({43, 11}, {60, 30});
    Key(VirtualKey::kEscape);
    Send(MouseAction::LeftUp, {60, 30});
    EXPECT_EQ(modifier.History().NextToUndo(), nullptr);

    SetClipboard(kClippingType, MakeClipping({&*root.Module()})); // as from another document
    Key('V', {.shift = true, .control = true});
    EXPECT_THAT(editor.GetWarning(), testing::StartsWith("Only modules are synchronised: copy one in this schematic"));
}

TEST_F(Gestures, ASelectionStopsAtTheEdgeOfTheGrid)
{
    Pull({1, 1}, {70, 30});
    Pull({43, 11}, {20, 13});
    EXPECT_EQ(box->GetPos(), (Point{0, 12}));
    EXPECT_EQ(sine->GetPos(), (Point{36, 12}));
}

TEST_F(Gestures, AClickSelectsOneAndWithShiftAddsOrTakesAway)
{
    const auto selected = [&] { return editor.Schematic().Selected().Get().insts; };
    Pull({43, 11}, {43, 11});
    const PointF frame{3.5f, 9.5f};
    for (const size_t count : {2, 1}) {
        editor.OnMouse({MouseAction::LeftDown, Pixel(frame), {.shift = true}});
        editor.OnMouse({MouseAction::LeftUp, Pixel(frame), {.shift = true}});
        EXPECT_EQ(selected().size(), count);
    }
    EXPECT_EQ(selected().front(), &*sine);

    Key('A', {.control = true});
    Pull({43, 11}, {45, 11});
    EXPECT_EQ(selected().size(), 2u) << "all of them have moved";
    Pull({45, 11}, {45, 11});
    EXPECT_THAT(selected(), testing::ElementsAre(&*sine));
}

TEST_F(Gestures, ADragScrollsWhileItIsHeldAtTheEdge)
{
    const Rect paper = editor.Schematic().GetBounds();
    const PointF edge = editor.Schematic().GetViewport().ToGrid(paper.BottomRight() - Point{2, 2});
    Hold({43, 11}, {50, 20});
    Send(MouseAction::Move, edge);
    EXPECT_TRUE(WaitUntil([&] { return editor.Module().GetViewOrigin().x > 100; }));
    EXPECT_GT(editor.Module().GetViewOrigin().y, 0);
    editor.OnMouse({MouseAction::Move, paper.TopLeft() + Point{6, 6}});
    EXPECT_TRUE(WaitUntil([&] { return editor.Module().GetViewOrigin().x <= 0; }));
    EXPECT_EQ(editor.Module().GetViewOrigin().x, 0) << "before the grid";
    Key(VirtualKey::kEscape);
}

TEST_F(Gestures, ThePaperFollowsAMiddleDragAndItsScrollBars)
{
    const auto origin = [&] { return editor.Schematic().GetViewport().origin; };
    const Rect paper = editor.Schematic().GetBounds();
    editor.Schematic().ScrollBy({400, 300});
    editor.OnMouse({MouseAction::MiddleDown, paper.Centre()});
    editor.OnMouse({MouseAction::Move, paper.Centre() - Point{50, 30}});
    EXPECT_EQ(origin(), (Point{450, 330}));
    editor.OnMouse({MouseAction::MiddleUp, paper.Centre()});
    editor.OnMouse({MouseAction::Move, paper.Centre()});
    EXPECT_EQ(origin(), (Point{450, 330}));

    const Point bar{paper.x + 2, paper.Bottom() - 4};
    editor.OnMouse({MouseAction::LeftDown, bar});
    EXPECT_EQ(origin(), (Point{0, 330}));
    editor.OnMouse({MouseAction::Move, bar + Point{paper.width, 0}});
    EXPECT_GT(origin().x, 0);
    editor.OnMouse({MouseAction::LeftUp, bar});
    EXPECT_EQ(modifier.History().NextToUndo(), nullptr);
}

TEST_F(Gestures, EveryCommandHasAKeyThatCanBePressed)
{
    Commands all;
    for (const auto make : {MakeEditCommands, MakeViewCommands, MakeModuleCommands, MakeKeyCommands})
        std::ranges::move(make(editor), std::back_inserter(all));
    for (const Command& command : all) {
        bool isKnown = command.keys.empty();
        for (int code = 1; code < 0x100 && !isKnown; ++code)
            for (const bool shift : {false, true})
                for (const bool control : {false, true})
                    isKnown |= command.HasKey({.virtualKey = code, .modifiers = {shift, control}}) ||
                               command.HasKey({.modifiers = {shift, control}, .character = char(code)});
        EXPECT_TRUE(isKnown) << command.text << ' ' << command.keys;
    }
}

TEST_F(Gestures, ASearchPlacesAtThePointerAndUndoShowsWhereItChanged)
{
    Key('A', {.control = true});
    Key('G', {.control = true});
    Key(VirtualKey::kEnter);
    CInstCustom& inner = editor.Module();
    ASSERT_NE(&inner, &*root);

    Send(MouseAction::Move, {30, 40});
    Key('F', {.control = true});
    Type(editor.GetWindow(), std::string("out") + kSaveKey + "put\n");
    ASSERT_EQ(inner.Insts().back()->GetKind(), Kind::ModuleOutput);
    EXPECT_EQ(inner.Insts().back()->GetPos(), (Point{30, 40}));

    Key(VirtualKey::kBackspace);
    EXPECT_EQ(&editor.Module(), &*root);
    Key('Z', {.control = true});
    EXPECT_EQ(&editor.Module(), &inner);
    Key('Z', {.control = true});
    EXPECT_EQ(&editor.Module(), &*root);
}

TEST_F(Gestures, AMenuAndASearchPlaceWhereTheyWereOpened)
{
    const auto movePointerTo = [&](Point pixel) { editor.OnMouse({MouseAction::Move, pixel}); };
    editor.Schematic().Selected().Set({&*sine});
    Key('C', {.control = true});
    Send(MouseAction::Move, {60, 50});
    const std::vector<MenuItem> menu = MakeContextMenu(editor);
    movePointerTo({-1, -1}); // an open menu covers the window
    std::ranges::find(menu, "&Paste\tCtrl+V", &MenuItem::text)->choose();
    EXPECT_EQ(root->Insts().back()->GetPos(), (Point{60, 50}));

    const Point firstFound{100, 100};
    const auto searchFrom = [&](PointF at) {
        Send(MouseAction::LeftDoubleClick, at);
        Send(MouseAction::LeftUp, at);
        Type(editor.GetWindow(), "output");
        movePointerTo(firstFound);
        EndInPlaceEdit(); // as any press does
    };
    const auto takeFirstFound = [&] {
        editor.OnMouse({MouseAction::LeftDoubleClick, firstFound});
        editor.OnMouse({MouseAction::LeftUp, firstFound});
        return root->Insts().back()->GetPos();
    };
    searchFrom({30, 40});
    EXPECT_EQ(takeFirstFound(), (Point{30, 40}));
    searchFrom({50, 30});
    Send(MouseAction::Move, {50, 30});
    movePointerTo(firstFound);
    EXPECT_NE(takeFirstFound(), (Point{50, 30}));
}

TEST_F(Gestures, AnUndoScrollsToWhatItChangesUnlessThatIsInSight)
{
    modifier.Move({&*sine}, {1, 0});
    modifier.Link(box->Out(0), sine->In(0));
    const Ingredient far = root.Add(Kind::Sine, {200, 200});
    for (int step = 0; step < 2; ++step) {
        root->SetViewOrigin({1300, 1300});
        Key('Z', {.control = true});
        const RectF shown = editor.Schematic().GetViewport().ToPixels(sine->GetRect(1));
        EXPECT_EQ(shown.Intersected(ToRectF(editor.GetStage())), shown);
    }
    root->SetViewOrigin({30, 20});
    Key('Y', {.control = true});
    EXPECT_EQ(root->GetViewOrigin(), (PointF{30, 20}));

    modifier.Place(*root, Kind::Sine, {200, 150});
    Key('Z', {.control = true});
    EXPECT_EQ(root->GetViewOrigin(), (PointF{30, 20}));

    editor.Schematic().Selected().Set({&*far});
    Key(VirtualKey::kF1 + 1);
    const RectF shown = editor.Schematic().GetViewport().ToPixels(far->GetRect(1));
    EXPECT_EQ(shown.Intersected(ToRectF(editor.GetStage())), shown);
}

TEST_F(Gestures, ANewModuleIsInSightThoughItStandsAtTheTopOfWhatItIsMadeOf)
{
    root.Add(Kind::Float, {4, 200});
    root->SetViewOrigin({0, 1300});
    Key('A', {.control = true});
    Key('G', {.control = true});
    const RectF shown = editor.Schematic().GetViewport().ToPixels(root->Insts().back()->GetRect(1));
    EXPECT_EQ(shown.Intersected(ToRectF(editor.GetStage())), shown);
}

TEST_F(Gestures, AnUndoScrollsToWhatWasClickedAndNotToWhatItCounted)
{
    const Ingredient switched = root.Add(Kind::Boolean, {4, 30}), counter = root.Add(Kind::Counter, {150, 30});
    modifier.Link(switched->Out(0), counter->In(0));
    Pull({8, 31}, {8, 31});
    root->SetViewOrigin({2400, 0});
    Key('Z', {.control = true});
    const RectF shown = editor.Schematic().GetViewport().ToPixels(switched->GetRect(1));
    EXPECT_FALSE(shown.Intersected(ToRectF(editor.GetStage())).IsEmpty());
}

TEST_F(Gestures, AnUndoStaysWithAPanelThatWasWorkedThoughABoxElsewhereShowsTheValue)
{
    CInstCustom& module = *modifier.Place(*root, Kind::Module, {4, 30}).AsModule();
    CInst& counter = modifier.Place(module, Kind::Counter, {10, 10});
    modifier.Link(counter.Out(0), modifier.Place(module, Kind::ModuleOutput, {40, 10}).In(0));
    modifier.Link(module.Out(0), root.Add(Kind::Float, {250, 30})->In(0));
    {
        const auto work = modifier.StartHandWork();
        counter.L2R_Trigger(counter.NewTriggerId(), 0);
    }
    const PointF origin = root->GetViewOrigin();
    Key('Z', {.control = true});
    EXPECT_EQ(counter.Out(0).GetInt(counter.NewTriggerId()), 0);
    EXPECT_EQ(root->GetViewOrigin(), origin);
}

TEST_F(Gestures, WhatIsPastedWhileThePointerIsElsewhereOrOnAComponentCoversNothing)
{
    editor.Schematic().Selected().Set({&*sine});
    Key('C', {.control = true});
    for (int pasted = 0; pasted < 20; ++pasted) {
        if (pasted == 10)
            Send(MouseAction::Move, {43, 11});
        Key('V', {.control = true});
    }
    EXPECT_EQ(root->Insts().size(), 22u);
    EXPECT_EQ(CountOverlaps(*root), 0);
}

TEST_F(Gestures, AModuleThatGetsALargePanelCoversNothing)
{
    const Ingredient panel = root.Add(Kind::ModuleGui, {20, 40});
    panel.As<CInstModStart>().SetSize({60, 30});
    const Recipe module = root.Module({90, 40});
    for (const Point at : {Point{40, 40}, {20, 54}, {70, 65}, {100, 40}, {90, 60}})
        root.Add(Kind::Float, at);
    ASSERT_EQ(CountOverlaps(*root), 0);
    modifier.MakeModule({&*panel});
    EXPECT_EQ(CountOverlaps(*root), 0);
    editor.Show(*module);
    editor.SetFace(EditorWnd::Face::Layout);
    EXPECT_EQ(CountOverlaps(*root), 0);

    const Ingredient last = root.Add(Kind::ModuleGui, {20, 230});
    last.As<CInstModStart>().SetSize({60, 30});
    root.Add(Kind::Float, {30, 245});
    EXPECT_NO_THROW(modifier.MakeModule({&*last})) << "though there is no room below";
}

TEST_F(Gestures, AKnobIsOneStepFromPressToReleaseAndAKeyIsNone)
{
    const Recipe module = root.Module({10, 30});
    const Ingredient gui = module.Add(Kind::ModuleGui), mouse = module.Add(Kind::MouseArea);
    gui.As<CInstModStart>().SetSize({6, 6});
    gui >> mouse;
    module.Add(Kind::String).Holding("0,0,6,6") >> mouse[1];
    const Ingredient knob = mouse >> module.Add(Kind::YDragAccumulate), shown = knob >> module.Add(Kind::Float);
    (mouse >> module.Add(Kind::MouseLeftDown)) >> module.Add(Kind::Float); // a box that shows where it was pressed
    module.Add(Kind::Float).Holding(100) >> knob["max"];
    module.Add(Kind::Float).Holding(1) >> knob["scale"];

    modifier.Move({&*box}, {1, 0});
    modifier.MarkSaved();
    Hold({13, 33}, {13, 34});
    Pull({13, 34}, {13, 35});
    const StringArray turned = shown->PropGetValues();
    ASSERT_NE(turned.front(), "0");
    EXPECT_TRUE(synth.IsModified());
    Key('Z', {.control = true});
    EXPECT_EQ(shown->PropGetValues().front(), "0");
    EXPECT_FALSE(synth.IsModified());

    Pull({15, 33}, {15, 33});
    EXPECT_FALSE(synth.IsModified());
    Key('Y', {.control = true});
    EXPECT_EQ(shown->PropGetValues(), turned);
}

TEST_F(Gestures, ADialogThatATimerOpensLeavesNothingToUndo)
{
    SimulatedTime time;
    (root.Add(Kind::Ticker25) >> root.Add(Kind::MessageBox)) >> root.Add(Kind::Counter);
    time.Advance(std::chrono::seconds(1));
    EXPECT_FALSE(synth.IsModified());
}

TEST_F(Gestures, AKeyThatIsPlayedWhileTheButtonIsDownIsNoPartOfTheStep)
{
    (root.Add(Kind::Boolean).Holding("True") >> root.Add(Kind::KeyDown)) >> root.Add(Kind::Counter);
    LeftButton& button = synth.Service<LeftButton>();
    button.Press([](CMouseMsg&) {}, {});
    Key('Q');
    button.Release({});
    EXPECT_FALSE(synth.IsModified());
}

TEST_F(Gestures, WhatIsDoneInADialogIsAStepBetweenTheClickAndTheAnswer)
{
    const Ingredient counter = root.Add(Kind::Counter);
    LeftButton& button = synth.Service<LeftButton>();
    const auto count = [&](const CMouseMsg&) { counter->L2R_Trigger(counter->NewTriggerId(), 0); };
    const auto openDialog = [&](const CMouseMsg& message) {
        if (message.code != MouseCode::LeftDown)
            return;
        count(message);
        {
            const Journey::Pause open;
            button.Release({}); // as the dialog takes the keyboard
            button.Press(count, {});
            button.Release({});
        }
        count(message);
    };
    button.Press(openDialog, {});

    std::vector<int> counts;
    do
        counts.push_back(counter->Out(0).GetInt(counter->NewTriggerId()));
    while (modifier.Undo());
    EXPECT_THAT(counts, testing::ElementsAre(5, 4, 1, 0));
}

TEST_F(Gestures, AnEditWithinAnotherCountsThoughThatOneChangesNothing)
{
    const Ingredient text = root.Add(Kind::String);
    {
        const UserEdit choice(*box), answer(*text);
        text->PropSetValues({"Bass"});
    }
    EXPECT_TRUE(synth.IsModified());
    modifier.Undo();
    EXPECT_EQ(text->PropGetValues().front(), "");
}

TEST_F(Gestures, AChoiceOfTheSameAgainCountsIfItOverwritesAnother)
{
    const Ingredient copy = box >> root.Add(Kind::Float);
    copy->PropSetValues({"7"});
    {
        const UserEdit choice(*box);
        box->PropSetValues(box->PropGetValues());
    }
    EXPECT_TRUE(synth.IsModified());
    modifier.Undo();
    EXPECT_EQ(copy->PropGetValues().front(), "7");
}

TEST_F(Gestures, TheAnswerToADialogThatAnEditOpensIsAPartOfThatEditAndWhatTicksMeanwhileIsNot)
{
    SimulatedTime time;
    const Ingredient counter = root.Add(Kind::Ticker25) >> root.Add(Kind::Counter);
    const Point place = box->GetPos();
    modifier.Edit("Move", *root, *box, [&](CInst& each) {
        each.SetPos({30, 30});
        {
            const Journey::Pause open;
            time.Advance(std::chrono::seconds(1));
        }
        const UserEdit answer(*box);
        box->PropSetValues({"5"});
    });
    modifier.Undo();
    EXPECT_EQ(box->GetPos(), place);
    EXPECT_EQ(box->PropGetValues().front(), "0");
    EXPECT_EQ(counter->Out(0).GetInt(counter->NewTriggerId()), 25);
}

TEST_F(Gestures, AnEditThatOpensATextIsOverBeforeTheTextIs)
{
    const Ingredient text = root.Add(Kind::String, {4, 20});
    {
        const UserEdit choice(*box);
        box->PropSetValues({"5"});
        text->PropStartEdit();
    }
    EXPECT_TRUE(synth.IsModified());
    Type(editor.GetWindow(), "Bass\n");
    modifier.Undo();
    EXPECT_EQ(text->PropGetValues().front(), "");
    EXPECT_EQ(box->PropGetValues().front(), "5");
}

TEST_F(Gestures, ATickIsAChangeIfTheFileWouldHoldIt)
{
    CInst* hidden = modifier.Devices().Rack().AddInst(Kind::MidiIn, {});
    static_cast<CInstOptionSelector*>(hidden)->ToggleByHand(1);
    EXPECT_FALSE(synth.IsModified());

    root.Add(Kind::String).Holding("one,two") >> root.Add(Kind::IndexSelector, {10, 40});
    Pull({14, 45}, {14, 45});
    ASSERT_TRUE(modifier.Undo());
    EXPECT_FALSE(synth.IsModified()) << "that one was a step";

    const Ingredient settings = root.Add(Kind::Settings, {10, 25});
    Pull({14, 28}, {14, 28});
    ASSERT_TRUE(modifier.Undo());
    EXPECT_FALSE(synth.IsModified()) << "so was that";
    settings.As<CInstOptionSelector>().ToggleByHand(0); // in a menu
    EXPECT_TRUE(synth.IsModified());
}

TEST_F(Gestures, EditWhileATriggerThreadSleepsButNotWhileItWaitsInADialog)
{
    SimulatedTime time;
    const Ingredient thread = root.Add(Kind::TriggerThread), sleep = thread >> root.Add(Kind::Sleep);
    root.Add(Kind::Int).Holding(10) >> sleep["time"];
    Probe& dialog = Probe::AddTo(*root, {ConnectorType::Trigger}, {});
    sleep >> Ingredient(dialog);
    bool wasOpen = false;
    dialog.onTrigger = [&](int) {
        const Journey::Pause open;
        Key('Y', {.control = true});
        wasOpen = true;
    };
    const Point place = box->GetPos();
    modifier.Move({&*box}, {1, 0});
    thread->L2R_Trigger(thread->NewTriggerId(), 0);
    time.Advance(std::chrono::milliseconds(5));
    ASSERT_TRUE(CLink::IsAnyCarrying());
    Key('Z', {.control = true});
    EXPECT_EQ(box->GetPos(), place);
    time.Advance(std::chrono::milliseconds(10));
    ASSERT_TRUE(wasOpen);
    EXPECT_EQ(box->GetPos(), place);
}

TEST_F(Gestures, WhatFollowsAnAnswerIsAStepUntilItsTriggerThreadSleeps)
{
    SimulatedTime time;
    Probe& dialog = Probe::AddTo(*root, {ConnectorType::Trigger}, {ConnectorType::Trigger});
    dialog.onTrigger = [&](int id) {
        const Journey::ByHand answer(synth);
        dialog.Out(0).SendTrigger(id);
    };
    const Ingredient thread = root.Add(Kind::TriggerThread), answered = thread >> Ingredient(dialog);
    answered >> root.Add(Kind::Counter);
    const Ingredient sleep = answered >> root.Add(Kind::Sleep);
    root.Add(Kind::Int).Holding(10) >> sleep["time"];
    sleep >> root.Add(Kind::Counter);

    thread->L2R_Trigger(thread->NewTriggerId(), 0);
    time.Advance(std::chrono::milliseconds(5));
    EXPECT_TRUE(synth.IsModified());
    modifier.MarkSaved();
    time.Advance(std::chrono::milliseconds(10));
    EXPECT_FALSE(synth.IsModified());
}

TEST_F(Gestures, TheRootsPanelCanBePlayedWhicheverOfItsGuisAreLeft)
{
    const Ingredient first = root.Add(Kind::ModuleGui), second = root.Add(Kind::ModuleGui);
    editor.SetFace(EditorWnd::Face::Panel);
    for (const Ingredient gui : {first, second}) {
        gui.As<CInstModStart>().SetSize({6, 6});
        Probe& control = Probe::AddTo(*root, {ConnectorType::View}, {});
        control.onHitTest = [](PointF) { return true; };
        bool isPressed = false;
        control.onMouse = [&](const CMouseMsg& message) { isPressed |= message.code == MouseCode::LeftDown; };
        root->Connect(gui->Out(0), control.In(0));

        const PointF middle = editor.Panel().GetViewport().ToGrid(editor.GetStage().Centre());
        Pull(middle, middle);
        EXPECT_TRUE(isPressed);
        modifier.Delete({{&*gui}});
    }
}

TEST_F(Gestures, APanelsOwnBackgroundLeavesNoneOfOursInSight)
{
    const Ingredient gui = root.Add(Kind::ModuleGui);
    constexpr RectF kPanel{0, 0, 131, 90}; // it is shown smaller, and ends within a pixel
    gui.As<CInstModStart>().SetSize({kPanel.width, kPanel.height});
    Probe& background = Probe::AddTo(*root, {ConnectorType::View}, {});
    background.onDraw = [&](const DrawRequest& request) {
        request.graphics.FillRectangle(kBlack, request.ToPixels(kPanel));
    };
    root->Connect(gui->Out(0), background.In(0));
    editor.SetFace(EditorWnd::Face::Panel);

    const Image& shown = editor.GetWindow().GetPicture();
    const Image picture = Magnified(shown);
    const Rect stage = Enclosing(ToRectF(editor.GetStage().Inflated(-1)).Scaled(shown.GetDensity()));
    int light = 0;
    for (int y = stage.y; y < stage.Bottom(); ++y)
        for (int x = stage.x; x < stage.Right(); ++x)
            light += picture.Pixel(x, y).Green() > 0x20;
    EXPECT_EQ(light, 0);
}

TEST_F(Gestures, ANewPropertiesPanelShowsTheRowsThatWereThereBeforeIt)
{
    const Recipe module = root.Module({10, 30});
    for (int count = 0; count < 5; ++count)
        module.Add(Kind::Float)->PropToggle();
    const Bytes before = SaveModuleFile(*root, {});
    editor.Schematic().Selected().Set({&*module});
    const Commands commands = MakeModuleCommands(editor);
    std::ranges::find(commands, "Automatic Pr&operties Panel", &Command::text)->run();

    const CInstModStart& panel = *module->Panels().Current();
    EXPECT_GE(panel.GetGuiInsts().size(), 5u);
    for (const CInst* view : panel.GetGuiInsts())
        EXPECT_LE(static_cast<const CInstGuiObject*>(view)->GetGuiArea().Bottom(), panel.GetArea().height);
    modifier.Undo();
    EXPECT_TRUE(SaveModuleFile(*root, {}) == before);
}

TEST_F(Gestures, AnAutomaticFrontPanelHasRoomForItsControlsAndReturnsAsItWas)
{
    const Recipe module = root.Module({10, 30});
    for (int count = 0; count < 2; ++count)
        module.Module()->Panels().EnableWiring(PanelKind::Front);
    const Commands commands = MakeModuleCommands(editor);
    const auto& toggle = std::ranges::find(commands, "A&utomatic Front Panel", &Command::text)->run;

    const Recipe bare = root.Module({10, 60});
    const Rect box = bare->GetRect(1);
    editor.Schematic().Selected().Set({&*bare});
    toggle();
    EXPECT_EQ(bare->GetRect(1), box); // without controls, it needs no room

    editor.Schematic().Selected().Set({&*module});
    toggle();
    CInstModStart& panel = *module->Panels().Current();
    EXPECT_EQ(ControlsOn(panel).back()->GetGuiArea(), (RectF{3, 1, 2, 1}));
    panel.SetSize({40, 2});
    toggle();
    toggle();
    EXPECT_EQ(panel.GetArea().GetSize(), (SizeF{40, 2}));
    toggle();
    editor.Enter(*module);
    editor.SetFace(EditorWnd::Face::Layout);
    EXPECT_EQ(panel.GetArea().GetSize(), (SizeF{40, 2}));
}

TEST_F(Gestures, RowsAreMovedOnAPropertiesPanelThatWasClosedAndStayThere)
{
    const Recipe module = root.Module({10, 30});
    module->Panels().EnableWiring(PanelKind::Properties);
    module.Add(Kind::Float, {}, "Gain")->PropToggle();
    editor.Show(*module);
    editor.SetFace(EditorWnd::Face::PropertiesLayout);
    const CInstModStart& panel = *module->Panels().Current();
    const auto place = [&] { return static_cast<CInstGuiObject*>(panel.GetGuiInsts().back())->GetGuiArea(); };
    const RectF before = place();
    const PointF middle = before.Centre() + panel.GetArea().TopLeft() + ToPointF(module->GetPos());
    Pull(middle, middle + PointF{-2, 3});
    EXPECT_EQ(place(), before.Moved({-2, 3}));

    editor.SetFace(EditorWnd::Face::Schematic);
    EXPECT_FALSE(module->Panels().Shows(PanelKind::Properties));
    module->Panels().ToggleEditPanel();
    EXPECT_EQ(place(), before.Moved({-2, 3}));
    modifier.Undo();
    EXPECT_EQ(place(), before);
}

TEST_F(Gestures, AClickElsewhereClosesThePropertiesThatAreNotPinned)
{
    const Recipe loose = root.Module({10, 40}), pinned = root.Module({60, 40});
    pinned->Flags().propertiesPinned = true;
    for (const Recipe& module : {loose, pinned}) {
        module->Panels().EnableWiring(PanelKind::Properties);
        ASSERT_TRUE(module->Panels().Shows(PanelKind::Properties));
    }
    Pull({4, 30}, {4, 30});
    EXPECT_FALSE(loose->Panels().Shows(PanelKind::Properties));
    EXPECT_TRUE(pinned->Panels().Shows(PanelKind::Properties));
}

TEST_F(Gestures, APanelIsTrimmedAndMovedWithinItsBoxAnUndoStepAtATime)
{
    const Recipe inner = root.Module({0, 0});
    auto& gui = inner.Add(Kind::ModuleGui, {4, 4}).As<CInstModStart>();
    gui.SetSize({20, 10});
    editor.Show(*inner);
    editor.SetFace(EditorWnd::Face::Layout);

    const struct {
        PointF from, to;
        RectF area;
    } drags[] = {
        {{21, 6}, {13, 9}, {1, 1, 12, 10}}, // the right edge
        {{7, 1}, {7, 5}, {1, 5, 12, 6}},    // the top
        {{4, 8}, {40, 6}, {9, 3, 12, 6}},   // all of it, up to the border
        {{9, 6}, {-9, 6}, {1, 3, 20, 6}},   // the left edge, likewise
        {{11, 9}, {11, -5}, {1, 3, 20, 1}}, // the bottom, beyond the top
    };
    const Rect body = inner->GetRect(1);
    std::vector<RectF> before;
    for (const auto& [from, to, area] : drags) {
        before.push_back(gui.GetArea());
        Pull(from, to);
        EXPECT_EQ(gui.GetArea(), area) << before.size();
        EXPECT_EQ(inner->GetRect(1), body);
    }
    EXPECT_TRUE(gui.Layout().IsAnchored(Edge::Right) && !gui.Layout().IsAnchored(Edge::Top));
    for (const RectF& area : before | std::views::reverse) {
        Key('Z', {.control = true});
        EXPECT_EQ(gui.GetArea(), area);
    }
}

TEST_F(Gestures, ZoomingHoldsWhatIsUnderThePointerAndNeverLosesThePatch)
{
    const auto zoom = [&](PointF at, float notches) {
        const Point pixel = Pixel(at);
        Send(MouseAction::Move, at);
        editor.OnMouse({MouseAction::Wheel, pixel, {.control = true}, {0, notches}});
        return editor.Schematic().GetViewport().ToGrid(pixel);
    };
    const PointF sineBody{43, 11};
    for (const float notches : {3.0f, 2.0f, -1.0f})
        EXPECT_LT(Length(zoom(sineBody, notches) - sineBody), 0.1f);

    zoom({90, 60}, -9);
    zoom({120, 80}, 9);
    const RectF shown = ToRectF(editor.GetStage());
    EXPECT_FALSE(shown.Intersected(editor.Schematic().GetViewport().ToPixels(sine->GetRect(1))).IsEmpty());
}

TEST_F(Gestures, LayingOutAPanelLeavesTheSchematicInSightAndUncovered)
{
    const Recipe module = root.Module({45, 30});
    module->SetBodySize({40, 30});
    Send(MouseAction::Move, {60, 40});
    const float zoom = root->GetZoom();
    editor.SetFace(EditorWnd::Face::Layout);
    Key('+', {.control = true}, '+');
    EXPECT_GT(editor.Panel().GetViewport().zoom, zoom);
    EXPECT_EQ(root->GetZoom(), zoom);

    editor.OnMouse({MouseAction::LeftDown, {100, 300}}); // in the toolbox
    editor.OnMouse({MouseAction::Move, editor.GetStage().Centre()});
    editor.OnMouse({MouseAction::LeftUp, editor.GetStage().Centre()});
    EXPECT_EQ(editor.GetFace(), EditorWnd::Face::Schematic);
    EXPECT_EQ(root->Insts().size(), 4u);
    EXPECT_EQ(CountOverlaps(*root), 0);
}

TEST_F(Gestures, LayingOutEndsWithThePanel)
{
    Key('E', {.control = true});
    ASSERT_EQ(editor.GetFace(), EditorWnd::Face::Layout);
    Key('Z', {.control = true});
    EXPECT_EQ(editor.GetFace(), EditorWnd::Face::Schematic);
}

TEST_F(Gestures, AControlFollowsTheHandAndTheArrowKeysOnThePanel)
{
    const Ingredient panel = root.Add(Kind::ModuleGui);
    panel.As<CInstModStart>().SetSize({30, 20});
    const Recipe module = root.Module({10, 30});
    const Ingredient inner = module.Input(ConnectorType::View) >> module.Add(Kind::ModuleGui);
    auto& control = inner.As<CInstModStart>();
    control.SetSize({4, 4});
    panel >> module;
    editor.SetFace(EditorWnd::Face::Layout);

    const PointF corner = ToPointF(root->GetPos());
    Pull(corner + PointF{2, 2}, corner + PointF{12, 5});
    EXPECT_EQ(control.GetGuiArea().TopLeft(), (PointF{10, 3}));
    for (const int key : {VirtualKey::kRight, VirtualKey::kRight, VirtualKey::kDown, VirtualKey::kLeft})
        Key(key);
    EXPECT_EQ(control.GetGuiArea().TopLeft(), (PointF{11, 4}));
}

TEST_F(Gestures, ThePaperEndsInSight)
{
    root->SetZoom(2);
    for (int look = 0; look < 2; ++look) {
        editor.Schematic().ToggleWhitePaper();
        const Image& shown = editor.GetWindow().GetPicture();
        const Image picture = Magnified(shown);
        const auto colourAt = [&](PointF square) {
            const PointF pixel = editor.Schematic().GetViewport().ToPixels(square) * shown.GetDensity();
            return picture.Pixel(pixel.x, pixel.y);
        };
        EXPECT_NE(colourAt({254, 90}), colourAt({258, 90}));
    }
}

TEST_F(Gestures, AScrolledPictureIsTheOneThatWouldBeDrawnAfresh)
{
    modifier.Link(box->Out(0), sine->In(1));
    modifier.SetLabelText(*sine, "A label that is much wider than its body");
    editor.Schematic().ScrollBy({400, 200});
    for (int step = 0; step < 10; ++step) {
        editor.GetWindow().GetPicture();
        editor.Schematic().ScrollBy({-37, -19});
    }
    EXPECT_EQ(CountStalePixels(), 0);
}

TEST_F(Gestures, ABusShowsTheNamesThatItIsSent)
{
    const Ingredient names = root.Add(Kind::TextBox, {4, 30}).Holding("a,b,c");
    names >> root.Add(Kind::BusCreate, {50, 30});
    const Ingredient extract = names >> root.Add(Kind::BusExtract, {70, 30});
    modifier.Link(extract->Out(1), box->In(0));
    for (const char* text : {"a,b,c,d,e", "left"}) {
        editor.GetWindow().GetPicture();
        names.Holding(text);
        EXPECT_EQ(CountStalePixels(), 0) << text;
    }
}

TEST(Toolbox, ShelvesHoldEveryReleasedKindAndSearchFindsTheLikeliestFirst)
{
    std::set<const CSymbol*> shelved;
    for (const Shelf& shelf : GetShelves())
        std::ranges::copy(shelf.List(), std::inserter(shelved, shelved.end()));
    for (const CSymbol* symbol : GetAllSymbols())
        if (symbol->HasTag(Tag::Released)) {
            const std::string title = TitleOf(*symbol);
            EXPECT_TRUE(shelved.contains(symbol)) << title;
            if (symbol->GetClassName().empty())
                continue;
            const CSymbol& first = *SearchKinds(title).front();
            EXPECT_TRUE(TitleOf(first) == title && first.HasTag(Tag::Released)) << title;
        }

    const std::pair<const char*, Kind> cases[] = {
        {"sine", Kind::Sine},
        {"osc", Kind::Sine},
        {"float", Kind::Float},
        {"poly mono", Kind::PolyToMono},
        {"code", Kind::Code},
        {"out", Kind::ModuleOutput},
        {"VST plugin", Kind::VstPlugin},
        {"Velomander plugin", Kind::NativePlugin},
        {"filter", Kind::BiquadFilter},
        // Words that the names don't have, or have in another form.
        {"multiplying", Kind::StreamMultiply},
        {"float multiply", Kind::FloatMult},
        {"envelope", Kind::Adsr},
        {"gain", Kind::StreamMultiply},
        {"clock", Kind::Ticker25},
        {"jack", Kind::AsioOut},
        {"integers", Kind::Int},
        // Phrases of which no component has every word.
        {"drum machine", Kind::Counter},
        {"volume knob", Kind::YDragAccumulate},
        {"stereo delay", Kind::Delay},
        {"high pass filter", Kind::Code},
        {"low-pass", Kind::BiquadFilter},
        {"check box", Kind::Boolean},
        {"text box", Kind::TextBox},
        {"number box", Kind::Float},
        {"midi note to frequency", Kind::PitchToFreq},
        {"int to string", Kind::FormatString},
        {"meter", Kind::MonoToGraph},
        {"note off", Kind::NoteEvent},
        {"draw a line", Kind::Line},
        {"replace text", Kind::StringReplace},
        {"sort numbers", Kind::SortFloatArray},
        {"low frequency oscillator", Kind::Sine},
        {"sample player", Kind::WaveFile},
        {"equalizer", Kind::Code},
        {"analyzer", Kind::SignalAnalyser},
        {"voices to", Kind::VoicesToPoly},
        {"midi split", Kind::MidiSplitter},
        // What isn't released, if nothing else is meant.
        {"midi to multi", Kind::MidiToMultiVoice},
        {"split keyboard", Kind::MidiToMultiVoice},
        {"two layers", Kind::MidiToMultiVoice},
        {"split text", Kind::StringSplit},
        {"wave fil", Kind::WaveFile},
        // The name of a component for the studio, which is silent without that.
        {"audio output", Kind::ModuleOutput},
    };
    for (const auto& [words, kind] : cases) {
        const Symbols found = SearchKinds(words);
        ASSERT_FALSE(found.empty()) << words;
        EXPECT_EQ(found.front(), GetSymbol(kind)) << words << ": " << found.front()->GetIdentifier();
        EXPECT_TRUE(std::ranges::is_partitioned(found, [](const CSymbol* symbol) {
            return !symbol->HasTag(Tag::Superseded);
        })) << words;
    }
    EXPECT_EQ(SearchKinds("color"), SearchKinds("colour"));
    EXPECT_EQ(SearchKinds("plug-i"), SearchKinds("plug"));
    EXPECT_EQ(std::ranges::count(SearchKinds("sine wave"), GetSymbol(Kind::WaveFile)), 0);
    EXPECT_EQ(TipFor(*GetSymbol(Kind::MonoMultiply)).text, "SUPERCEDED. Take a new Stream Multiply instead.");
}

TEST(Tooltips, TellAPinsLabelAndType)
{
    CSynth synth(GetComponentFactory());
    synth.Root().AddInst(Kind::ModuleInput, {})->SetLabel("Gr\xF6\xDF\x65");
    EXPECT_EQ(TipFor(PinRef{&synth.Root()}).title, "Größe  ·  Template");
}

TEST(Toolbox, PreviewsEveryKindWithoutADevice)
{
    struct NoDevices : Hardware {
        std::vector<std::string> Names(DeviceKind) override { return ADD_FAILURE(), StringArray{}; }
    } hardware;
    const HardwareScope scope(hardware);
    ComponentPreviews previews;
    for (const CSymbol* symbol : SearchKinds(""))
        previews.GetThumbnail(symbol->GetKind(), {40, 30}, 1);
}

TEST(Examples, HaveNothingOverlappingInAnyModule)
{
    for (const char* name :
         {"biquad", "echo", "fader", "modules", "sampler", "scope", "sequencer", "sign", "synth", "tone"}) {
        const LoadedModule example =
            OpenModuleFile(GetPluginFolder() + "/../examples/" + name + ".vlm", GetComponentFactory());
        example.synth->Root().ForEachModule(
            [&](CInstCustom& module) { EXPECT_EQ(CountOverlaps(module), 0) << name << ": " << module.GetLabel(); });
    }
}

TEST_F(Gestures, AModuleMadeOfTheFaderShowsOnThePanelAroundIt)
{
    const LoadedModule fader = OpenModuleFile(GetPluginFolder() + "/../examples/fader.vlm", GetComponentFactory());
    CSchematicModifier work(*fader.synth);
    editor.Attach(work);
    for (const char key : {'A', 'G', 'E'})
        Key(key, {.control = true});
    EXPECT_EQ(editor.GetFace(), EditorWnd::Face::Layout);
    EXPECT_EQ(editor.Module().Panels().Current()->GetGuiInsts().size(), 1u);
    EXPECT_EQ(editor.Panel().DescribeMissingControls(), "");
    work.Place(editor.Module(), Kind::ModuleGui, {10, 40}); // in place of the one that Lay Out gave it
    EXPECT_THAT(editor.Panel().DescribeMissingControls(), testing::HasSubstr("Wireless Output"));
    editor.Attach(modifier);

    root.Module({10, 30}).Add(Kind::ModuleGui);
    EXPECT_THAT(editor.Panel().DescribeMissingControls(), testing::HasSubstr("Wireless Input"));
}

TEST_F(Gestures, ANewPanelStandsWhereItsControlsWereOrElseBesideTheOthers)
{
    root->Panels().EnableWiring(PanelKind::Front);
    for (const PointF at : {PointF{1, 1}, {1, 20}, {0, 0}}) {
        CInst& knob = modifier.Place(*root, Kind::Module, {60, 10});
        knob.AsModule()->Panels().EnableWiring(PanelKind::Front);
        knob.AsModule()->Panels().Current()->MoveViewBy(at);
        editor.Show(modifier.MakeModule({&knob}));
        editor.SetFace(EditorWnd::Face::Layout);
    }
    std::vector<PointF> corners;
    for (const CInstGuiObject* panel : ControlsOn(*root->Panels().Current()))
        corners.push_back(panel->GetGuiArea().TopLeft());
    EXPECT_THAT(corners, testing::UnorderedElementsAre(PointF{1, 1}, PointF{1, 19}, PointF{5, 1}));
}
