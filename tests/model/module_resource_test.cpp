#include "model/module/built_in_module.h"

#include "catalogue/symbol.h"
#include "platform/files/resources.h"
#include "support/fixtures.h"
#include "support/schematic.h"
#include "support/sound/stream_rig.h"

namespace {

using BuiltInModule = SchematicTest;

struct Primitive : CInstCustomPrimitive {
    Primitive(const Placement& placement, ModuleResource id) : CInstCustomPrimitive(placement, id) {}

    static CInstCustom& AddTo(const Recipe& module, ModuleResource id)
    {
        const Placement placement{module->GetSynth(), &*module, *::GetSymbol(Kind::Dezipper), {12, 7}};
        return static_cast<CInstCustom&>(*module->Contents().AddInst(std::make_unique<Primitive>(placement, id)));
    }
};

} // namespace

TEST_F(BuiltInModule, TheDezippersRecordHasEveryByteInItsPlace)
{
    const Bytes expected = FromHex("6d000000 6800"                           // 109 bytes of version 104
                                   "0100 00000041 00000000 00000000 00 0a0a" // module, zoom, scroll, label, place
                                   "05"
                                   "1502 2b0d 00"                         // Glide
                                   "1d00 1f1c 00 00002041 00 00 e8030000" // Int: its box, no row, 1000
                                   "8a00 0c0f 00 27 03 00"                // the ports
                                   "8b00 3f0f 00 27000000 03"
                                   "8a00 0c15 00 03 01 00"
                                   "0300"
                                   "00 0100 00 0000 01 00 00" // the links
                                   "00 0200 00 0000 00 00 00"
                                   "00 0000 00 0300 00 00 00"
                                   "06000000 06000000 01 0100 00 00 00 00 00"); // size, sync id, no panels, no flags
    EXPECT_EQ(ToHex(Resource::Find(kModuleResourceType, 198)), ToHex(expected));
}

TEST_F(BuiltInModule, LoadsByItselfInTheMiddleOfAnotherLoad)
{
    const auto loading = synth.Loading();
    const auto module = LoadModuleResource(ModuleResource::Dezipper, *root);

    EXPECT_EQ(module->Insts().size(), 5u);
    EXPECT_EQ(module->GetSyncId(), 0);
    EXPECT_TRUE(synth.IsLoading());
}

TEST_F(BuiltInModule, APrimitiveIsAComponentOutsideWithOrWithoutItsResource)
{
    for (const ModuleResource id : {ModuleResource::Dezipper, ModuleResource{}}) {
        CInstCustom& primitive = Primitive::AddTo(root, id);
        ASSERT_EQ(std::pair(primitive.InputCount(), primitive.OutputCount()), std::pair(2, 1));
        EXPECT_EQ(primitive.In(1).GetType(), ConnectorType::Float);
        EXPECT_EQ(primitive.In(1).GetPos(), (Point{12, 12}));
        EXPECT_EQ(primitive.Out(0).GetPos(), (Point{18, 10}));

        ArchiveWriter record;
        primitive.SaveBin(record);
        EXPECT_EQ(ToHex(record.Written()), ToHex(FromHex("1702 0c07 00")));
    }
}

TEST_F(BuiltInModule, APrimitiveSoundsAsItsModuleDoes)
{
    const Ingredient output = AddOwn<TestOutput>(root), step = root.Add(Kind::Float), glide = root.Add(Kind::Glide);
    step >> Ingredient(Primitive::AddTo(root, ModuleResource::Dezipper)) >> output[0];
    step >> glide >> output[1];
    root.Add(Kind::Int).Holding(1000) >> glide[1];
    root.Finish();

    output.As<TestOutput>().Play(4);
    step.Holding(1);
    const auto [inside, outside] = output.As<TestOutput>().PlayStereo(512);
    EXPECT_EQ(inside, outside);
    EXPECT_GT(inside.back(), inside.front());
}
