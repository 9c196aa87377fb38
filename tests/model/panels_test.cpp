#include "support/copies.h"
#include "support/screen/panels.h"

#include "model/file/module_file.h"
#include "model/messages/draw_request.h"
#include "model/panel/auto_wiring.h"
#include "platform/files/settings.h"
#include "support/fixtures.h"
#include "support/undo_point.h"

namespace {

constexpr Colour kRed{0xFFFF0000}, kBlue{0xFF0000FF};

/// The root's panel, and on it at (5, 4) the panel of a module, 6 by 3.
class NestedPanel : public PanelTest {
protected:
    NestedPanel()
    {
        module.Input(View) >> inner;
        Number(module, 5) >> inner["x"];
        Number(module, 4) >> inner["y"];
        gui >> module;
    }

    Recipe module = root.Module();
    Ingredient inner = AddGui(module, {6, 3});
};

class ModulePanelsTest : public PanelTest {
protected:
    Recipe module = root.Module({10, 10});
    ModulePanels& panels = module->Panels();
};

} // namespace

TEST_F(NestedPanel, PaintsFromItsCornerAndIsClippedToItsView)
{
    inner >> Filled(module, {-2, -2, 99, 99}, kRed);
    EXPECT_EQ(InkOf(Paint()), (Rect{49, 39, 63, 33})); // with room for outlines
    {
        const ScopedValue defaultZoom(GetAppSettings().defaultZoom, kZoom);
        EXPECT_EQ(InkOf(Paint()), (Rect{50, 40, 61, 31}));
    }
    inner.As<CInstModStart>().SetShownInParent(false);
    EXPECT_EQ(InkOf(Paint()), Rect{});
}

TEST_F(NestedPanel, ARepaintOfAnyPartChangesNoPixelAndSkipsViewsElsewhere)
{
    inner >> Filled(module, {-2, -2, 99, 99}, kRed.WithAlpha(128));
    int paintings = 0;
    Listen(inner).onDraw = [&](const DrawRequest&) { ++paintings; };

    const Image whole = Paint();
    for (const int left : {0, 47, 48, 49, 50, 109, 110, 111, 112}) {
        Image picture = whole;
        Repaint(picture, {left, 30, 2, 60});
        EXPECT_EQ(picture, whole) << left;
    }

    paintings = 0;
    Image picture = whole;
    Repaint(picture, {120, 0, 80, 200});
    EXPECT_EQ(paintings, 0);
}

TEST_F(NestedPanel, ServesARequestOnceHoweverManyLinksBringIt)
{
    gui >> root.Add(Kind::MouseMoveBlocker) >> module;
    int paintings = 0, presses = 0;
    Probe& probe = Listen(inner);
    probe.onDraw = [&](const DrawRequest&) { ++paintings; };
    probe.onMouse = [&](CMouseMsg&) { ++presses; };
    Paint();
    Send(MouseCode::LeftDown, {6, 5});
    EXPECT_EQ(paintings, 1);
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(gui.As<CInstModStart>().GetGuiInsts(), InstList{&*inner});
}

TEST_F(NestedPanel, HearsOfClicksWithinItsEdgesAndOfMovesWhenBothPanelsAsk)
{
    std::vector<PointF> heard;
    Probe& probe = Listen(inner);
    probe.onMouse = [&](CMouseMsg& message) {
        heard.push_back(message.point);
        EXPECT_EQ(message.panelPoint, (message.point + PointF{5, 4}));
        EXPECT_EQ(message.panelOwner, &*gui);
    };
    probe.onHitTest = [](PointF) { return true; };

    for (const PointF point : {PointF{11, 7}, {11.5f, 7}, {4.5f, 5}})
        Send(MouseCode::LeftDown, point);
    Send(MouseCode::CapturedMove, {6, 5}); // no component has the capture
    Send(MouseCode::Move, {6, 5});
    Number(root, 1) >> gui["mouse"];
    Send(MouseCode::Move, {7, 5});
    Number(module, 1) >> inner["mouse"];
    Send(MouseCode::Move, {1, 1});
    EXPECT_EQ(heard, (std::vector<PointF>{{6, 3}, {-4, -3}}));

    EXPECT_TRUE(root->IsClickArea({1 + 11, 1 + 7}));
    EXPECT_FALSE(root->IsClickArea({1 + 11.5f, 1 + 7}));
}

TEST_F(NestedPanel, FindsItsPixelsThroughTheOuterPanelOrInItsOwnBox)
{
    CInstInput& control = Listen(inner).In(0);
    const auto pixels = [&] { return control.GetWndArea(synth.NewTriggerId(), {1, 1, 2, 1}); };
    control.Invalidate(synth.NewTriggerId());
    EXPECT_EQ(pixels(), (RectF{170, 160, 20, 10}));

    module->SetPos({30, 20});
    view.shown = &*module;
    control.Invalidate(synth.NewTriggerId());
    EXPECT_EQ(pixels(), (RectF{320, 220, 20, 10}));
    EXPECT_EQ(view.redraws, (std::vector{Rect{160, 150, 60, 30}.Inflated(2), Rect{310, 210, 60, 30}.Inflated(2)}));

    view.shown = nullptr;
    EXPECT_EQ(pixels(), std::nullopt);
}

TEST_F(PanelTest, ToChildGuisFollowsTheModulesAsTheyComeAndGo)
{
    gui >> root.Add(Kind::ToChildGuis);
    const auto addChild = [&](const Recipe& module, const RectF& area) {
        return module.Add(Kind::ToParentGui) >> AddGui(module, {6, 3}) >> Filled(module, area, kRed);
    };
    const Recipe first = root.Module();
    addChild(first, {1, 1, 1, 1});
    EXPECT_EQ(InkOf(Paint()), (Rect{10, 10, 11, 11}));

    const Ingredient second = addChild(root.Module().Module(), {4, 4, 1, 1});
    root->Contents().DeleteInst(*first);
    EXPECT_EQ(InkOf(Paint()), (Rect{40, 40, 11, 11}));

    second->In(0).InvalidateArea(synth.NewTriggerId(), Region({4, 4, 1, 1}));
    EXPECT_EQ(view.redraws, std::vector{Rect({150, 150, 10, 10}).Inflated(2)});
}

TEST_F(ModulePanelsTest, AWiringMakesWayForAGuiOfTheUsersAndReturnsWhenThatGoes)
{
    panels.EnableWiring(PanelKind::Front);
    CInstModStart* automatic = panels.Current();
    ASSERT_EQ(panels.PartOf(*automatic), WiringPart::Gui);

    const Ingredient own = module.Add(Kind::ModuleGui);
    EXPECT_EQ(panels.Current(), &*own);
    EXPECT_FALSE(automatic->IsLive());
    EXPECT_FALSE(panels.CanToggleWiring(PanelKind::Front));

    const int place = own->GetIndexInParent();
    module->Contents().RemoveInst(*own);
    EXPECT_EQ(panels.Current(), automatic);
    EXPECT_TRUE(automatic->IsLive());

    panels.ToggleWiring(PanelKind::Front);
    module->Contents().RestoreInst(*own, place);
    module->Contents().RemoveInst(*own);
    EXPECT_EQ(panels.Current(), nullptr); // it was off, not suspended
}

TEST_F(ModulePanelsTest, APropertiesPanelFillsItsBoxFromTheStart)
{
    EXPECT_EQ(module.Add(Kind::ModulePropertiesGui).As<CInstModStart>().GetArea(), (RectF{1, 1, 16, 6}));
}

TEST_F(PanelTest, WiringsStackPanelsWithoutLinksAndAFileKeepsTheirOrder)
{
    root->Contents().DeleteInst(*gui);
    root->Panels().EnableWiring(PanelKind::Front);
    root->Panels().Current()->SetSize({20, 20});

    // Each layer gets its size from its own wiring, and its picture from a module within it.
    const auto addLayer = [&](const char* colour) {
        const Recipe layer = root.Module(), art = layer.Module();
        layer->Panels().EnableWiring(PanelKind::Front);
        layer->Panels().Current()->SetSize({6, 6});
        const Ingredient input = art.WirelessIn(View, {}, ""), fill = art.Add(Kind::FilledRectangle);
        input >> fill;
        input >> art.Add(Kind::ViewArea) >> fill[1];
        art.Add(Kind::String).Holding(colour) >> fill[2];
        return layer->Panels().GetWiring(PanelKind::Front)->WirelessIn();
    };
    const CInstWirelessIn* red = addLayer("Red");
    addLayer("Blue");
    root.Finish();
    EXPECT_EQ(Paint().Pixel(30, 30), kBlue);

    root->Panels().Current()->GetWirelessOut()->SetInOrder(*red, 1);
    const Image picture = Paint();
    EXPECT_EQ(picture.Pixel(30, 30), kRed);

    const auto loaded = Reloaded();
    CInstModStart& copy = *loaded->Root().Panels().Current();
    const auto drawn = [&] { return Drawn({200, 200}, [&](Graphics& g) { copy.DrawPanel({g, kZoom}); }); };
    EXPECT_EQ(drawn(), picture);
    Recipe(*loaded).Finish();
    EXPECT_EQ(drawn(), picture);
}

TEST_F(ModulePanelsTest, ItsRecordKeepsWhatTheBoxShows)
{
    AddGui(module, {10, 4});
    panels.EnableWiring(PanelKind::Properties);
    for (const auto toggle : {&ModulePanels::ToggleEditPanel, &ModulePanels::ToggleFrontPanel,
                              &ModulePanels::ToggleFrontPanel, &ModulePanels::ToggleEditPanel}) {
        std::invoke(toggle, panels);
        CInstCustom& copy = *PastedCopy(*module).AsModule();
        EXPECT_EQ(copy.GetBody(), module->GetBody());
        for (const PanelKind kind : {PanelKind::Front, PanelKind::Properties})
            EXPECT_EQ(copy.Panels().Shows(kind), panels.Shows(kind));

        copy.Panels().ToggleEditPanel();
        panels.ToggleEditPanel();
        EXPECT_EQ(copy.GetBody(), module->GetBody());
        panels.ToggleEditPanel();
    }
}

TEST_F(PanelTest, OldRecordsKeepAPanelsSizeAndAreaWithTheModule)
{
    // Zoom, scroll, label, place; a Module GUI at (2, 3).
    const std::string start = "00000041 00000000 00000000 00 0a0a  01 1000 0203 00 ";
    const std::string position = "00000000 00000000 ", size = "14000000 0a000000 ";
    const std::string noLinks = "00 ", noSyncId = "00 ";
    const struct {
        int version;
        std::string rest;
        RectF area;
    } cases[] = {
        {9, noLinks + size + noSyncId, {1, 1, 16, 8}},
        {12, position + noLinks + size + noSyncId + "0f", {1, 1, 16, 8}},
        {52, position + noLinks + size + noSyncId + "00 00004040 00000040 0000a040 00008040", {3, 2, 5, 4}},
        {54, position + size + noLinks + "06000000 03000000" + noSyncId + "0f 02", {1, 1, 16, 8}},
        // It also claims a wiring, which a module with a GUI of its own can't have.
        {57,
         position + size + "0f 01" + noLinks + size + noSyncId + "02 01" + position + size + "0f 01",
         {1, 1, 16, 8}},
    };
    for (const auto& [version, rest, area] : cases) {
        SCOPED_TRACE(version);
        const Bytes record = FromHex(start + rest);
        ArchiveReader archive(record);
        CInstCustom& module = *root.Module();
        module.LoadBin(archive, version);
        EXPECT_EQ(archive.BytesLeft(), 0u);
        EXPECT_EQ(module.GetBody(), (Rect{-1, 0, 20, 10}));
        EXPECT_EQ(module.Panels().Current(), module.Insts()[0].get());
        EXPECT_EQ(module.Panels().Current()->GetArea(), area);
    }
}

TEST_F(ModulePanelsTest, ThePropertiesGlideOpenWithinTheWindowAndCloseBackToWhereTheModuleWas)
{
    const ScopedValue speed(GetAppSettings().moduleAnimationSpeed, 1);
    CInstModStart& properties = module.Add(Kind::ModulePropertiesGui).As<CInstModStart>();
    properties.SetArea({4, 2, 10, 3}, CInstGuiObject::Anchors::Recompute);
    panels.ToggleEditPanel();
    module.Sized({8, 3});

    view.shown = &*module;
    view.size = {250, 600};
    int steps = 0;
    view.onPaintNow = [&] {
        ++steps;
        EXPECT_LE(module->GetRect(kZoom).Right(), view.size.width);
    };
    panels.ToggleEditPanel();
    EXPECT_EQ(steps, 14 + 5);
    EXPECT_EQ(module->GetBody().GetSize(), (Size{20, 8}));
    EXPECT_EQ(properties.GetArea(), (RectF{4, 2, 10, 3}));
    EXPECT_LT(module->GetPos().x, 10);

    const auto loaded = Reloaded();
    CInstCustom& copy = *loaded->Root().FindChildByKind(Kind::Module)->AsModule();
    copy.Panels().ToggleEditPanel();
    EXPECT_EQ(copy.GetRect(8), (Rect{64, 80, 64, 24}));
    panels.ToggleFrontPanel();
    EXPECT_EQ(module->GetRect(8), copy.GetRect(8));
}

TEST_F(ModulePanelsTest, APlainBoxIsAsTallAsItsConnectorsNeed)
{
    module.Input(Float);
    module.Input(Float);
    module.Output(Float);
    module.Sized({12, 20});
    EXPECT_EQ(module->GetBody().GetSize(), (Size{10, 6}));
    EXPECT_EQ(module->Out(0).GetPinOffset(), (Point{9, 2}));
}

TEST_F(ModulePanelsTest, TheBoxCanShowTheLastPictureOfItsPanelWithoutPaintingIt)
{
    const Ingredient inner = AddGui(module, {4, 2});
    inner >> Filled(module, {0, 0, 4, 2}, kBlue);
    int paintings = 0;
    Listen(inner).onDraw = [&](const DrawRequest&) { ++paintings; };
    const auto drawn = [&] { return Drawn({200, 200}, [&](Graphics& graphics) { module->Draw(graphics, kZoom); }); };

    const auto keeping = synth.KeepingPanelPictures();
    const Image first = drawn(); // there is no picture yet
    EXPECT_EQ(first.Pixel(130, 120), kBlue);
    EXPECT_EQ(drawn(), first);
    EXPECT_EQ(paintings, 1);
}

TEST_F(ModulePanelsTest, APanelTooLargeForAPictureIsDrawnAllTheSame)
{
    AddGui(module, {4000, 4000}) >> Filled(module, {0, 0, 4, 2}, kBlue);
    EXPECT_EQ(Drawn({200, 200}, [&](Graphics& graphics) { module->Draw(graphics, kZoom); }).Pixel(130, 120), kBlue);
}

TEST_F(ModulePanelsTest, APlayerShowsTheFrontPanelWhateverTheBoxShowed)
{
    AddGui(module, {4, 2});
    panels.EnableWiring(PanelKind::Properties);
    for (const auto toggle : {&ModulePanels::ToggleFrontPanel, &ModulePanels::ToggleEditPanel}) {
        std::invoke(toggle, panels);
        ASSERT_FALSE(panels.Shows(PanelKind::Front));
        const Bytes file = SaveModuleFile(*module, {.exported = true});
        const LoadedModule played = LoadModuleFile(file, synth.Factory(), {.role = CSynth::Role::Player});
        EXPECT_TRUE(played.synth->Root().Panels().Shows(PanelKind::Front));
    }
}

TEST_F(SchematicTest, APanelFollowsItsBorderAtOnceAndNotWhenItsFileIsOpened)
{
    const Recipe module = root.Module();
    const auto hides = module.Add(Kind::Boolean), gui = hides >> module.Add(Kind::ModuleGui)[3];
    module->SetBodySize({20, 10});
    for (const auto& [hidden, area] :
         {std::pair("True", RectF{-1, 0, 20, 10}), std::pair("False", RectF{1, 1, 16, 8})}) {
        hides->PropSetValues({hidden});
        EXPECT_EQ(gui.As<CInstModStart>().GetArea(), area);
        EXPECT_EQ(Reloaded()->Root().Insts()[0]->AsModule()->Panels().Current()->GetArea(), area);

        const UndoPoint here(synth);
        for (const char* other : {"True", "False"}) {
            module->SetBodySize({30, 10});
            hides->PropSetValues({other});
            here.Return();
            EXPECT_EQ(gui.As<CInstModStart>().GetArea(), area) << "back from " << other;
        }
    }
}

TEST_F(SchematicTest, ABorderlessPanelAndWhatFollowsFromItSurviveLoadingAndUndo)
{
    using enum ConnectorType;
    const Recipe module = root.Module();
    const auto inner = module.Add(Kind::ModuleGui), product = module.Add(Kind::FloatMult);
    module.Input(Int) >> inner[3];
    module.Input(Float) >> product[1];
    inner[1] >> product >> module.Add(Kind::Float);
    root.Add(Kind::Int).Holding(1) >> module[0];
    root.Add(Kind::Float).Holding(3) >> module[1];
    constexpr RectF kArea{-1, 0, 20, 10};
    module->SetBodySize({20, 10});
    inner.As<CInstModStart>().SetArea(kArea, CInstGuiObject::Anchors::Recompute);

    const UndoPoint whole(synth);
    module->Contents().RemoveInst(*inner);
    whole.Return();
    EXPECT_EQ(inner.As<CInstModStart>().GetArea(), kArea);

    const auto loaded = Reloaded();
    const CInstCustom& again = *loaded->Root().FindChildByKind(Kind::Module)->AsModule();
    EXPECT_EQ(again.Panels().Current()->GetArea(), kArea);
    EXPECT_EQ(again.FindChildByKind(Kind::Float)->PropGetValues(), ::StringArray{"60"});
}
