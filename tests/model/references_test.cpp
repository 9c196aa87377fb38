#include "model/references/reference.h"

#include "platform/files/archive.h"
#include "support/probe.h"
#include "support/schematic.h"
#include "support/screen/pictures.h"
#include "support/undo_point.h"

#include <gmock/gmock.h>

namespace {

using enum ConnectorType;
using testing::ElementsAre;

class References : public SchematicTest {
protected:
    Ingredient PointerTo(const std::string& label)
    {
        const Ingredient child = root.Add(Kind::Pointer) >> root.Add(Kind::Child);
        return root.Add(Kind::String).Holding(label) >> child[1];
    }

    /// A reference follows its pointer when it is drawn.
    static Image Show(CInst& reference)
    {
        return Drawn({400, 200}, [&](Graphics& graphics) { reference.Draw(graphics, 8); });
    }

    CInstReference& ReferenceTo(const std::string& label)
    {
        CInstReference& reference = (PointerTo(label) >> root.Add(Kind::Reference, {4, 4})).As<CInstReference>();
        Show(reference);
        return reference;
    }

    static std::vector<ConnectorType> InputTypes(const CInst& inst)
    {
        std::vector<ConnectorType> types;
        for (const auto& input : inst.Inputs())
            types.push_back(input->GetType());
        return types;
    }

    int NewId() { return synth.NewTriggerId(); }
};

} // namespace

TEST_F(References, AChildIsTheFirstModuleOfExactlyThatLabel)
{
    root.Add(Kind::Pointer, {}, "X");
    root.Module({}, "x");
    const Recipe first = root.Module({}, "X");
    root.Module({}, "X").Module({}, "Y");

    EXPECT_EQ(PointerTo("X")->R2L_GetInstCustom(NewId(), 0), &*first);
    EXPECT_EQ(PointerTo("Y")->R2L_GetInstCustom(NewId(), 0), nullptr);
}

TEST_F(References, MirrorTheModulesInputsUntilItGoes)
{
    const Recipe module = root.Module({}, "M");
    for (const ConnectorType type : {Float, String, Midi})
        module.Input(type);
    CInstReference& reference = ReferenceTo("M");
    EXPECT_THAT(InputTypes(reference), ElementsAre(Pointer, Float, String, Midi));
    EXPECT_EQ(reference.In(3).GetPinOffset(), (Point{0, 7}));
    EXPECT_EQ(InputTypes(*Reloaded()->Root().FindChildByKind(Kind::Reference)), InputTypes(reference));

    root->Contents().DeleteInst(*module);
    root->OnModuleLoaded(); // as after every edit, so that drawing changes nothing
    EXPECT_THAT(InputTypes(reference), ElementsAre(Pointer, Template));
}

TEST_F(References, EachHasItsOwnTextsAndItsOwnInputs)
{
    const Recipe module = root.Module({}, "M"), inner = module.Module();
    const Ingredient joined = module.Output(String);
    inner.Add(Kind::IntVariable); // it must not shift the others
    const Ingredient name = inner.Add(Kind::StringVariable).Holding("Gain");
    name >> inner.Output(String);
    inner >> joined;
    module.Input(String) >> joined;
    root.Add(Kind::String).Holding(" in dB") >> module;

    CInstReference &first = ReferenceTo("M"), &second = ReferenceTo("M");
    first.FindVar(*name)->SetValue("Pitch");
    root.Add(Kind::String).Holding(" in Hz") >> Ingredient(first)[1];

    EXPECT_EQ(module->Out(0).GetString(NewId()), "Gain in dB");
    EXPECT_EQ(module->Out(0).GetString(NewId(), &first), "Pitch in Hz");
    EXPECT_EQ(module->Out(0).GetString(NewId(), &second), "Gain");
}

TEST_F(References, ShowTheModulesPanelWithTheirOwnTexts)
{
    const Recipe module = root.Module({}, "M");
    const Ingredient text = module.Add(Kind::ModuleGui) >> module.Add(Kind::Text);
    const Ingredient caption = module.Add(Kind::StringVariable).Holding("Gain");
    caption >> text["Text"];
    module.Add(Kind::String).Holding("0,0,12,4") >> text["Area"];
    module.Add(Kind::String).Holding("White") >> text["Colour"];
    module.Sized({20, 8});

    CInstReference &first = ReferenceTo("M"), &second = ReferenceTo("M");
    EXPECT_EQ(Show(first), Show(second));
    first.FindVar(*caption)->SetValue("Pitch");
    EXPECT_NE(Show(first), Show(second));
}

TEST_F(References, KeepOneSpareOutput)
{
    CInstReference& reference = ReferenceTo("Nothing");
    const auto refresh = [&] { root->OnModuleLoaded(); };
    const Ingredient consumer = Ingredient(reference) >> root.Add(Kind::Float);
    refresh();
    EXPECT_EQ(reference.OutputCount(), 2);

    root->Contents().DeleteInst(*consumer);
    refresh();
    EXPECT_EQ(reference.OutputCount(), 1);
}

TEST_F(References, GetTheirConnectorsBackByUndo)
{
    const auto text = root.Add(Kind::String), reference = root.Add(Kind::Reference);
    const auto refresh = [&] { root->OnModuleLoaded(); };
    root.Add(Kind::Pointer) >> reference;
    for (const int in : {1, 2}) {
        refresh();
        text >> reference[in];
    }
    const UndoPoint linked(synth);
    root->Contents().RemoveInst(*text);
    refresh();
    linked.Return();
    EXPECT_EQ(text->Out(0).Links().size(), 2);

    ArchiveWriter record;
    reference->SaveExtra(record);
    ArchiveReader again(record.Written());
    reference->LoadExtra(again, GetSchematicVersion()); // as undo does when a compile has changed it
    EXPECT_EQ(text->Out(0).Links().size(), 2);
}
