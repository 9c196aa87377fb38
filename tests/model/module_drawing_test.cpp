#include "model/contents/contents_look.h"
#include "model/module/ports.h"
#include "support/screen/panels.h"

namespace {

class ModuleDrawing : public PanelTest {
protected:
    ModuleDrawing() { root->Contents().DeleteInst(*gui); }

    Image Schematic(const ContentsLook& look = {})
    {
        return Drawn({400, 240}, [&](Graphics& graphics) { root->DrawContents(graphics, look); });
    }

    Recipe module = root.Module({10, 10});
};

} // namespace

TEST_F(ModuleDrawing, AnInputsTabShowsItsCaptionOrElseItsLabel)
{
    CInstAllIn& port = module.Input(Float).As<CInstAllIn>();
    const Image nameless = Schematic();
    port.SetLabel("Hz");
    const Image labelled = Schematic();
    EXPECT_NE(labelled, nameless);

    port.SetCaption("<0>");
    EXPECT_EQ(Schematic(), nameless);
    port.SetLabel("Something else");
    port.SetCaption("Hz");
    EXPECT_EQ(Schematic(), labelled);
}

TEST_F(ModuleDrawing, APanelShowsThroughTheBodyAndTheSchematicScrolls)
{
    AddGui(module, {4, 2}) >> Filled(module, {0, 0, 2, 2}, kWhite);
    root->SetViewOrigin({40, 0});
    const Image picture = Schematic();
    EXPECT_EQ(picture.Pixel(56, 96), kWhite);
    EXPECT_EQ(picture.Pixel(72, 96), kTransparent);
    EXPECT_EQ(picture.Pixel(40, 96).Alpha(), 0x80);
}

TEST_F(ModuleDrawing, TheFrontPanelViewLeavesOutAllButTheModules)
{
    module.Input(Float);
    root.Add(Kind::Float, {2, 20}) >> module;
    const Image whole = Schematic();
    EXPECT_NE(Schematic({.links = ContentsLook::Links::Hidden}), whole);

    const ContentsLook::Selection selection{{&*module}};
    const Rect selected = InkOf(Schematic({.only = &selection}));
    EXPECT_LT(selected.Bottom(), InkOf(whole).Bottom() - 40);
    synth.SetFrontPanelView(true);
    EXPECT_EQ(InkOf(Schematic()).Bottom(), selected.Bottom());
}
