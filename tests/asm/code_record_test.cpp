#include "asm_fixtures.h"

#include "asm/units/code_check.h"
#include "platform/files/archive.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Optional;

namespace {

constexpr int kCurrentVersion = 104;

Bytes Saved(const CCode& code)
{
    ArchiveWriter archive;
    code.Save(archive);
    return archive.Written();
}

CCode Loaded(ByteSpan record, int version = kCurrentVersion)
{
    ArchiveReader archive(record);
    CCode code;
    code.Load(archive, version);
    EXPECT_EQ(archive.BytesLeft(), 0u);
    return code;
}

// The pieces of a record, written out by hand: one input i, one output o, one variable v that stage 1 refers to.
const std::string kHead = "01 27 01 69   01 06 01 6F   0100";
const std::string kFloat = "01 76 0000003F FFFFFFFF";
const std::string kArray = "02 01 76 03000000 FFFFFFFF";
const std::string kNarrowReference = "0100 0200 01 03";
const std::string kWideReference = "0100 02000000 01 03";
const std::string kFill = "02 000080BF 0000803F";
const std::string kInit = "05000000 B8 00000000";
const std::string kStages = "0B000000 D9 85 00000000 05 00000000   02000000 D9E8   00000000";
const std::string kMainTables = "01 01 0700";
const std::string kInitTables = "01 03 0100";
const std::string kCurrent = kHead + kArray + kWideReference + kFill + kInit + kStages + kMainTables + kInitTables;

TEST(CodeRecord, LoadsEveryLayout)
{
    const struct {
        int version;
        std::string record;
        const char* variable;
        size_t initSize;
        size_t tableRefs;
    } cases[] = {
        {25, kHead + kFloat + kNarrowReference + kStages, "v=0.500000", 0, 0},
        {35, kHead + kFloat + kNarrowReference + kStages + kMainTables, "v=0.500000", 0, 1},
        {36, kHead + kArray + kNarrowReference + kStages + kMainTables, "v[3]=Zero", 0, 1},
        {37, kHead + kArray + kNarrowReference + kInit + kStages + kMainTables, "v[3]=Zero", 5, 1},
        {38, kHead + kArray + kNarrowReference + kFill + kInit + kStages + kMainTables, "v[3]=rand(-1.000000,1.000000)",
         5, 1},
        {91, kHead + kArray + kWideReference + kFill + kInit + kStages + kMainTables, "v[3]=rand(-1.000000,1.000000)",
         5, 1},
        {104, kCurrent, "v[3]=rand(-1.000000,1.000000)", 5, 2},
    };
    for (const auto& [version, record, variable, initSize, tableRefs] : cases) {
        SCOPED_TRACE(version);
        const CCode code = Loaded(FromHex(record), version);
        EXPECT_THAT(code.Inputs(), ElementsAre(CodeConnector{"i", 39}));
        EXPECT_THAT(code.Outputs(), ElementsAre(CodeConnector{"o", 6}));
        ASSERT_EQ(code.Vars().size(), 1u);
        EXPECT_EQ(code.Vars()[0]->Describe(), variable);
        EXPECT_THAT(code.Vars()[0]->GetReferences(), ElementsAre(VarReference{2, 3, kStage1}));
        EXPECT_FALSE(code.Vars()[0]->IsPlaced());
        EXPECT_THAT(code.Stage(kStage2), IsBytes("D9 E8"));
        ASSERT_EQ(code.Stage(kStageInit).size(), initSize);

        EXPECT_EQ(Int32At(code.Stage(kStage1), 7), tableRefs > 0 ? TableAddress(SharedTable::Sine) : 0);
        if (initSize > 0) {
            EXPECT_EQ(Int32At(code.Stage(kStageInit), 1), tableRefs > 1 ? TableAddress(SharedTable::Triangle) : 0);
        }
    }
}

TEST(CodeRecord, IsSavedInTheCurrentLayout)
{
    const auto code = Assembled("streamin i; monoout o; float v[3]=rand(-1,1); fld v[3]; add eax,sine;"
                                "stage 0; mov eax,triangle; stage 2; fld1;");
    code->PatchVar("v", 4192); // where it lies while it plays
    EXPECT_THAT(Saved(*code), IsBytes(kCurrent));
    EXPECT_THAT(Saved(CCode()), IsBytes("00 00 0000 00000000 00000000 00000000 00000000 00 00"));
}

TEST(CodeRecord, HoldsNoAddressAndFindsThemAllAgain)
{
    const auto code = Assembled("float f=2; float a[2]=3; int n=7; int t=sawtooth; dfld d[2]; mov eax,sine;"
                                "stage 2; add ebx,triangle; stage 3; mov [eax],sine; stage 0; and eax,sawtooth;");
    const Bytes record = Saved(*code);
    for (const TableRef& ref : code->TableRefs())
        for (int offset = 0; offset + 4 <= std::ssize(record); ++offset)
            ASSERT_NE(Int32At(record, offset), TableAddress(ref.table));
    EXPECT_EQ(Loaded(record).DumpText(), code->DumpText());
}

TEST(CodeRecord, AUnitThatExceedsItKeepsOnlyItsConnectors)
{
    std::string text = "streamin in;";
    for (int i = 0; i < 255; ++i)
        text += "add eax,sine;";
    EXPECT_TRUE(Assembled(text)->FitsRecord());

    const auto code = Assembled(text + "add eax,sine;");
    EXPECT_FALSE(code->FitsRecord());
    EXPECT_EQ(Loaded(Saved(*code)).DumpText(), Assembled("streamin in;")->DumpText());
}

TEST(CodeRecord, ADamagedOneIsRefusedAndChangesNothing)
{
    const std::string tail = kInit + kStages + kMainTables + kInitTables;
    const std::string hugeArray = "02 01 76 00000001 00000000 0000 00";
    std::vector<Bytes> records = {
        FromHex("00 00 FFFF" + tail),
        FromHex(kHead + "05" + kFloat + "0000" + tail),
        FromHex(kHead + "01" + kFloat + "FFFF" + tail),
        FromHex(kHead + "02 01 76 FFFFFFFF 00000000 0000 00" + tail),
        FromHex(kHead + "02 01 76 00000010 00000000 0000 00" + tail),
        FromHex("00 00 0300" + hugeArray + hugeArray + hugeArray + tail),
        FromHex(kHead + kArray + "0000 03" + tail),
        FromHex("00 00 0000 FFFFFFFF" + tail),
        FromHex("00 00 0000 FFFFFF7F" + tail),
    };
    for (Bytes cut = FromHex(kCurrent); !cut.empty(); records.push_back(cut))
        cut.pop_back();

    const auto code = Assembled("fld kept[0];");
    const std::string before = code->DumpText();
    for (const Bytes& record : records) {
        ArchiveReader archive(record);
        EXPECT_THROW(code->Load(archive, kCurrentVersion), ArchiveError) << ToHex(record);
        EXPECT_EQ(code->DumpText(), before);
    }
}

TEST(CodeRecord, ReferencesOutsideTheCodePatchNothing)
{
    const std::string references = "0300 08000000 01 00  FFFFFFFF 01 00  00000000 04 00";
    const CCode code = Loaded(FromHex(kHead + "01" + kFloat + references + kInit + kStages + "02 01 0800 01 FFFF 00"));
    EXPECT_THAT(code.Vars()[0]->GetReferences(), testing::IsEmpty());
    EXPECT_THAT(code.Stage(kStage1), IsBytes("D9 85 00000000 05 00000000"));
    EXPECT_TRUE(CheckStoredCode(code));
}

TEST(StoredCode, OnlyWhatTheAssemblerCouldMakePasses)
{
    const auto withBytes = [](const char* bytes) {
        return [bytes](CCode& code) { code.SetStage(kStage2, FromHex(bytes)); };
    };
    const auto withReference = [](int var, VarReference reference) {
        return [=](CCode& code) { code.Vars()[var]->AddReference(reference); };
    };
    const std::pair<std::function<void(CCode&)>, const char*> cases[] = {
        {withBytes("CD 80"), "not allowed (stage 2, byte 0)"},
        {withBytes("D9 E8 FF D0"), "not allowed (stage 2, byte 2)"},
        {withBytes("50 C3"), "not allowed"},
        {withBytes("B8 000000"), "not allowed"},
        {withBytes("89 85 00000040"), "not allowed"},
        {withBytes("D9 9C 05 00000040"), "not allowed"},
        {withBytes("0F 85 01000000 B8 CD80CD80"), "a jump"},
        {withBytes("0F 85 01000000"), "a jump"},
        {withBytes("0F 84 F9FFFFFF"), "a jump"},
        {withBytes("50"), "pushes and pops"},
        {withBytes("58 50"), "pushes and pops"},
        {withBytes("50 0F 84 01000000 58"), "pushes and pops"},
        {withReference(0, {0, 0, kStage1}), "belongs to no instruction"},
        {withReference(0, {2, 200, kStage1}), "faulty reference to v"},
        {withReference(1, {2, 0, kStage1}), "faulty reference to v"},
        {[](CCode& code) {
             code.AddTableRef({SharedTable::Sine, kStage1, 6});
         },
         "belongs to no instruction"},
    };
    const char* const text = "fld v[0]; add eax,sine; push ebx; jz end; mov eax,[ebp+4144]; push edi; end: pop ebx;"
                             "float v=1;";
    EXPECT_EQ(CheckStoredCode(Loaded(Saved(*Assembled(text)))), std::nullopt);
    for (const auto& [damage, complaint] : cases) {
        const auto code = Assembled(text);
        damage(*code);
        EXPECT_THAT(CheckStoredCode(*code).value().Describe(), HasSubstr(complaint));
    }
}

} // namespace
