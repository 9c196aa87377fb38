/// The controls of front panels, and the rows of properties panels that are built of them.

#include "hand_fixture.h"

#include "model/module/module_resource.h"
#include "model/properties/property_rows.h"
#include "model/wireless/matching.h"
#include "model/wireless/wireless_in.h"
#include "platform/files/settings.h"
#include "support/fixtures.h"
#include "support/undo_point.h"

namespace {

using testing::ElementsAre;

class Controls : public HandTest {
protected:
    static constexpr PointF kInside{3, 3};

    Ingredient AddControl(Kind kind) { return Text("2,2,10,2") >> (gui >> root.Add(kind))["Area"]; }
};

TEST_F(Controls, AnEditControlSendsEachKeyOrOnlyTheEnd)
{
    const Ingredient edit = Text("old") >> AddControl(Kind::EditControl)["Set"];
    const Probe &texts = Listen(edit, 1), &states = Listen(edit, 2);
    ClickPanel(kInside);
    EXPECT_TRUE(FloatOf(edit, 2));
    Type("abc\n");
    EXPECT_EQ(std::pair(texts.triggers, states.triggers), std::pair(3, 2));
    EXPECT_FALSE(FloatOf(edit, 2));

    root.Add(Kind::Boolean).Holding("True") >> edit["Trig"];
    ClickPanel(kInside);
    Type("de");
    EXPECT_EQ(texts.triggers, 3);
    Type("\t");
    EXPECT_EQ(texts.triggers, 4);
    for (const std::string typed : {"f", ""}) {
        const int before = texts.triggers;
        ClickPanel(kInside);
        Type(typed + kEscapeKey);
        EXPECT_EQ(texts.triggers, before + 1) << typed;
    }
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*edit, {"old"}, {"abc"}}, Edit{&*edit, {"abc"}, {"de"}}));
}

TEST_F(Controls, APopupListPicksAndFollowsItsList)
{
    const Ingredient items = Text("one,two,three"), list = items >> AddControl(Kind::PopupListControl)["List"];
    list.Holding("two");
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::PopupListControl)->R2L_GetInt(0, 2), 1);
    list.Holding("from a list that comes later");
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::PopupListControl)->PropGetValues(), list->PropGetValues());
    list.Holding("two");
    const Probe& heard = Listen(list, 2);
    ClickPanel(kInside);
    Type(std::string(kDownKey) + kDownKey + "\n");
    EXPECT_EQ(FloatOf(list, 2), 2);
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*list, {"two"}, {"three"}}));

    items.Holding("four,five");
    EXPECT_EQ(TextOf(list, 1), "four");
    EXPECT_EQ(heard.triggers, 1);

    ClickPanel(kInside);
    root->Contents().DeleteInst(*list);
    Type("\n");
}

TEST_F(Controls, APopupListIsReadOnLoadingBeforeItsTurn)
{
    const Ingredient extract = root.Add(Kind::BusExtract), list = root.Add(Kind::PopupListControl);
    Text("one,two") >> list["List"];
    list.Holding("two");
    list[2] >> extract["Channel Names"];
    EXPECT_EQ(extract->Out(0).GetName(), "1");
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::BusExtract)->Out(0).GetName(), "1");
}

TEST_F(Controls, ADropListCountsOnlyWhatCanBeChosen)
{
    const Ingredient list = Text(">>,a,<<,b,c,>>,d") >> (gui >> root.Add(Kind::DropListControl))["list"];
    const Ingredient opener = Number(root, 0);
    opener >> list["open"];
    const Probe &names = Listen(list, 0), &indexes = Listen(list, 1);
    EXPECT_EQ(FloatOf(list, 2), 4);

    Set(opener, 0);
    Type(std::string(kDownKey) + kRightKey + kDownKey + "\n");
    EXPECT_EQ(TextOf(list), "c");
    Text("1") >> list["style"]; // a column for each
    Set(opener, 0);
    Type(std::string(kDownKey) + kDownKey + "\n");
    EXPECT_EQ(TextOf(list), "d");
    EXPECT_EQ(std::pair(names.triggers, indexes.triggers), std::pair(2, 2));
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*list, {"0"}, {"1"}}, Edit{&*list, {"1"}, {"2"}}));

    Text("1") >> list["check"];
    EXPECT_EQ(TextOf(list), "c");
    list.Holding("2");
    EXPECT_EQ(Reloaded()->Root().FindChildByKind(Kind::DropListControl)->PropGetValues(), list->PropGetValues());
}

TEST_F(Controls, AColourDialogsAlphaIsTheLowByteOfItsInput)
{
    const Ingredient dialog = root.Add(Kind::ColourDialog).Holding("Red");
    EXPECT_EQ(dialog->R2L_GetColor(0, 0), ::Colour{0xFFFF0000});
    root.Add(Kind::Int).Holding(300) >> dialog[1];
    Text("Blue") >> dialog[2];
    EXPECT_EQ(dialog->R2L_GetColor(0, 0), ::Colour{0x2CFF0000});
}

TEST_F(Controls, ADialogThatIsCancelledDoesNotOpenItselfAgain)
{
    for (const Kind kind : {Kind::FileDialog, Kind::ColourDialog}) {
        const Ingredient dialog = root.Add(kind), opener = root.Add(Kind::TriggerButton);
        Probe& cancelled = Probe::AddTo(*root, {ConnectorType::Trigger}, {});
        opener >> dialog;
        root->Connect(dialog->Out(2), cancelled.In(0));
        root->Connect(dialog->Out(2), dialog->In(0));
        cancelled.triggers = 0;
        opener->Out(0).SendTrigger(synth.NewTriggerId());
        EXPECT_EQ(cancelled.triggers, 1);
    }
}

class Properties : public HandTest {
protected:
    Properties()
    {
        root->Panels().EnableWiring(PanelKind::Properties);
        Text("red,green,blue") >> selector;
        for (const Ingredient property : {number, flag, selector, colour})
            property->PropToggle();
        root->Panels().ToggleEditPanel();
    }

    /// The middle of a row's control.
    static PointF ControlOf(int row) { return {11, 1.5f + 2.5f * row}; }

    static std::vector<RectF> LayoutOf(CInstCustom& module)
    {
        std::vector<RectF> places;
        for (CInst* view : module.Panels().Current()->GetGuiInsts())
            places.push_back(static_cast<CInstGuiObject*>(view)->GetGuiArea());
        return places;
    }

    const ScopedValue<bool> still{GetAppSettings().animateModules, false};
    Ingredient number = root.Module().Add(Kind::Float, {}, "Gain").Holding(0.5);
    Ingredient flag = root.Add(Kind::Boolean, {}, "Loop");
    Ingredient selector = root.Add(Kind::IndexSelector, {}, "Shade");
    Ingredient colour = root.Add(Kind::Colour, {}, "Ink").Holding("TRed");
};

TEST_F(Properties, WhatIsDoneInARowIsDoneToItsOwner)
{
    const Probe& heard = Listen(number);
    ClickPanel(ControlOf(0));
    Type("2.5\n");
    ClickPanel(ControlOf(1));
    ClickPanel(ControlOf(2));
    Type(std::string(kDownKey) + kDownKey + "\n");

    EXPECT_EQ(heard.triggers, 3);
    EXPECT_THAT(view.edits, ElementsAre(Edit{&*number, {"0.5"}, {"2.5"}}, Edit{&*flag, {"False"}, {"True"}},
                                        Edit{&*selector, {"0"}, {"1"}}));
}

TEST_F(Properties, ATextCanBeTypedIntoItsRow)
{
    const Ingredient text = root.Add(Kind::String, {}, "Name");
    text->PropToggle();
    ClickPanel(ControlOf(4));
    Type("a\n");
    EXPECT_EQ(TextOf(text), "a");
}

TEST_F(Properties, ARowShowsTheNumberThatCameOfAText)
{
    ClickPanel(ControlOf(0));
    Type("1,5\n");
    const auto shown = [](const CInst& inst) {
        return inst.PropGetDialog()->FindInstByKind(Kind::EditControl)->PropGetValues().front();
    };
    EXPECT_EQ(shown(*number), "1");
    EXPECT_EQ(shown(*Reloaded()->Root().FindInstByKind(Kind::Float)), "1");
}

TEST_F(Properties, AButtonsRowTriggersOnlyWhenItIsPressed)
{
    const Ingredient button = root.Add(Kind::TriggerButton, {}, "Reset");
    const Probe& heard = Listen(button);
    button->PropToggle();
    EXPECT_EQ(heard.triggers, 0);
    ClickPanel(ControlOf(4));
    EXPECT_EQ(heard.triggers, 1);
}

TEST_F(Properties, ARowShowsItsOwnersValueAndNeverSendsItBack)
{
    for (const auto& [owner, value] : {std::pair(number, "7"), {flag, "True"}, {selector, "2"}, {colour, "Blue"}}) {
        const Probe& heard = Listen(owner);
        const Image before = Paint();
        view.redraws.clear();
        owner.Holding(value);
        EXPECT_GT(LargestDifference(before, Paint()), 100) << value;
        EXPECT_FALSE(view.redraws.empty()) << value;

        root->Panels().ToggleEditPanel();
        root->Panels().ToggleEditPanel();
        EXPECT_EQ(heard.triggers, 1) << value;
    }
}

TEST_F(Properties, TheLayoutOutlastsThePanelAndTheFile)
{
    auto* field = static_cast<CInstGuiObject*>(root->Panels().Current()->GetGuiInsts().back());
    field->MoveViewBy({-3.25f, 1.1f});
    field->SetSize({5, 3});
    synth.Service<PropertyRows>().KeepLayouts();
    const std::vector<RectF> layout = LayoutOf(*root);
    ASSERT_EQ(layout.size(), 8u);
    EXPECT_EQ(LayoutOf(Reloaded()->Root()), layout);

    root->Panels().ToggleEditPanel();
    EXPECT_EQ(number->PropGetDialog(), nullptr);
    const auto closed = Reloaded();
    closed->Root().Panels().ToggleEditPanel();
    EXPECT_EQ(LayoutOf(closed->Root()), layout);
    root->Panels().ToggleEditPanel();
    EXPECT_EQ(LayoutOf(*root), layout);
}

TEST_F(Properties, RowsKeepTheirOrderInTheFile)
{
    number->PropToggle(); // the others close ranks
    number->PropToggle();
    selector->PropToggle();
    const Bytes file = SaveModuleFile(*root, {});
    EXPECT_EQ(SaveModuleFile(LoadModuleFile(file, GetComponentFactory()).synth->Root(), {}), file);
}

TEST_F(Properties, ARowThatIsDroppedOnAnotherFindsAPlaceAndNoLoadMovesIt)
{
    const auto views = root->Panels().Current()->GetGuiInsts();
    static_cast<CInstGuiObject*>(views.back())->MoveViewBy({0, -2.5f});
    synth.Service<PropertyRows>().KeepLayouts();
    const std::vector<RectF> dropped = LayoutOf(*root);
    synth.Service<PropertyRows>().Follow();
    EXPECT_NE(LayoutOf(*root), dropped);
    EXPECT_EQ(LayoutOf(Reloaded()->Root()), LayoutOf(*root));
}

TEST_F(Properties, ARowLeavesWithItsOwnerAndComesBack)
{
    const std::vector<RectF> layout = LayoutOf(*root);
    const UndoPoint whole(synth);
    root->Contents().RemoveInst(*flag);
    selector->PropToggle();
    EXPECT_EQ(LayoutOf(*root).size(), 4u);
    selector->PropToggle();
    whole.Return();
    EXPECT_THAT(LayoutOf(*root), testing::UnorderedElementsAreArray(layout));
}

TEST_F(Properties, OldRecordsHaveNoCountsAndTheColourInTheMiddle)
{
    const char* view = "0000803f 0000a041 0a000000 04000000 00000041 00000040 ";
    const Bytes record = FromHex(std::string("01 80102030 01 ") + view + view); // version 56
    const Ingredient old = root.Add(Kind::Colour);
    ArchiveReader archive(record);
    old->LoadExtra(archive, 56);

    EXPECT_EQ(archive.BytesLeft(), 0u);
    EXPECT_EQ(old->R2L_GetColor(0, 0), ::Colour{0x80102030});
    synth.Service<PropertyRows>().Follow();
    EXPECT_THAT(LayoutOf(*root), testing::Contains(RectF{1, 20, 6, 2}).Times(2));
}

TEST_F(Properties, FilesCanRelyOnThePathsIntoRows)
{
    using enum ModuleResource;
    std::vector<IndexPath> paths;
    for (const ModuleResource id : {EditControl, ColourControl, PushButton, CheckBox, DropList}) {
        const auto row = LoadModuleResource(id, *number);
        for (CInstWirelessIn* in : FindWirelessIns(*row, kPropertiesChannel))
            paths.push_back(CInstRef(in).GetIndexPath(CInstRef(row.get())));
    }
    using Path = IndexPath;
    EXPECT_THAT(paths, ElementsAre(Path{3, 3}, Path{10, 3}, Path{3, 3}, Path{10, 3}, Path{3, 3}, Path{3, 3},
                                   Path{10, 3}, Path{5, 5}, Path{12, 5}));
}

} // namespace
