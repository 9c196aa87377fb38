#include "asm_fixtures.h"

#include "asm/code_buffer.h"
#include "asm/reading/doubts.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

std::vector<std::string> VarsOf(std::string_view text)
{
    const auto code = Assembled(text);
    std::vector<std::string> vars;
    for (const auto& var : code->Vars())
        vars.push_back(var->Describe() + '/' + std::to_string(var->GetReferences().size()));
    return vars;
}

TEST(Assembler, ReadsWhatTheLanguageAllows)
{
    const std::pair<const char*, const char*> cases[] = {
        {" // only\r\n/* comments */ // to the end", ""},
        {"addpsxmm1,xmm2;", "0F 58 CA"},
        {"addps /* a */ xmm 1 // b\r , xmm2\t;", "0F 58 CA"},
        {"movaps xmm0,xmm8;", "0F 28 85 00000000"},
        {"fstp p[0]; fst p[0]; fstpp[0];", "D9 9D 00000000  D9 95 00000000  D9 9D 00000000"},
        {"movdelay[0],eax;", "89 85 00000000"},
        {"add eax,sinewave[0];", "03 85 00000000"},
        {"shufps xmm0,xmm0,300;", "0F C6 C0 2C"},
        {"and ecx,0xffffff00; and eax,-2;", "81 E1 00FFFFFF  25 FEFFFFFF"},
        {"mov eax,-2147483648;", "B8 00000080"},
        {"mov eax,[ebp+-4];", "8B 85 FCFFFFFF"},
        {"float stage=1.0; movaps xmm1,stage;", "0F 28 8D 00000000"},
        {"back: fld1; jnz back; jz on_2; ret; on_2:", "D9 E8  0F 85 F8FFFFFF  0F 84 01000000  C3"},
        {"jz over; mov eax,ebx; push edi; over:", "0F 84 03000000  90 90 90"},
        {"jz nowhere; ret;", "90 90 90 90 90 90 C3"},
        {"stage 2; ret; end: stage 1; jz end; end:", "0F 84 00000000"},
        {"stage 7; fld1; stage -1; fld1; stage1; ret;", "C3"},
    };
    for (const auto& [text, bytes] : cases)
        EXPECT_THAT(Assembled(text)->Stage(kStage1), IsBytes(bytes)) << text;
}

TEST(Assembler, StopsAtWhatItDoesNotUnderstandAndSaysWhy)
{
    const std::pair<std::string, std::string> cases[] = {
        {"MOVAPS xmm0,xmm1;", "\"MOVAPS\" has to be written in small letters"},
        {"xorps xmm0,xmm0;", "\"xorps\" is no instruction here"},
        {"movaps xmm0,xmm1\r\nmovaps xmm1,xmm2;", "\";\" is missing after \"movaps xmm0,xmm1\""},
        {"movaps xmm0,gain\r\nmovaps gain,xmm0;", "\";\" is missing after \"movaps xmm0,gain\""},
        {"fld gain;", "\"fld gain;\" is not understood; there are fld name[0]; fld name[eax];"},
        {"fld gain[8];", "\"fld gain[8];\" is not understood; there are fld name[0]; fld name[eax];"},
        {"push esi;", "\"push esi;\" is not understood; there are push eax; push ebp; push ebx; push ecx;"},
        {"mov eax,4294967296;", "\"mov eax,4294967296;\" is not understood"},
        {"mov eax,0xff;", "\"mov eax,0xff;\" is not understood"},
        {"fldcw word[0];", "\"fldcw word[0];\" is not understood"},
        {"or eax,1;", "\"or eax,1;\" is not understood"},
        {"float _a=1;", "\"float _a=1;\" is not understood"},
        {"float a=0,5;", "\"float a=0,5;\" is not understood"},
        {"float a[-1];", "\"float a[-1];\" is not understood"},
        {"float a[268435456];", "\"float a[268435456];\" is not understood"},
        {"/* open;", "this comment is never closed by \"*/\""},
    };
    for (const auto& [bad, reason] : cases) {
        const Assembly assembly = AssembleAsmCode("fld1;\r\n  " + bad + "\r\nfld1;");
        ASSERT_TRUE(assembly.stop) << bad;
        EXPECT_THAT(assembly.stop->Describe(), StartsWith("line 2: " + reason));
        EXPECT_THAT(assembly.code->Stage(kStage1), IsBytes("D9 E8"));
        EXPECT_THAT(assembly.code->Vars(), IsEmpty());
    }
}

TEST(Assembler, DoubtsWhatCanHardlyBeMeant)
{
    const std::pair<std::string, std::string> cases[] = {
        {"jz on; on: cmpps xmm0,x,5; movaps s,xmm0; fld s[3]; fld t[7]; movaps xmm1,y;", ""},
        {"jz off;", "no label \"off\""},
        {"stage 2; on: stage 1; jz on;", "no label \"on\""},
        {"push edi;", "for these registers"},
        {"stage 7;", "stages 0 to 3"},
        {"movaps xmm0,gian;", "\"gian\""},
        {"fld x[4];", "no element 4"},
        {"memin wave;", "a Mem"},
        {"streamin a\r\nstreamin b;", "\";\" is missing"},
    };
    for (const auto& [doubtful, reason] : cases) {
        const std::string text = "streamin x; streamout y; float t[2];\n" + doubtful;
        const std::optional<TextStop> doubt = FindDoubt(text, ReadAsmText(text));
        EXPECT_EQ(doubt.has_value(), !reason.empty()) << doubtful;
        EXPECT_THAT(doubt ? doubt->Describe() : "line 2: ", testing::AllOf(StartsWith("line 2: "), HasSubstr(reason)));
    }
}

TEST(Assembler, ContinuesAStageAfterOthers)
{
    const char* const text = "stage 0; fld1; stage 2; ret; stage 0; here: fsin;";
    const auto code = Assembled(text);
    EXPECT_THAT(code->Stage(kStageInit), IsBytes("D9 E8 D9 FE"));
    EXPECT_THAT(code->Stage(kStage2), IsBytes("C3"));

    const AsmSizes sizes = MeasureAsmCode(text);
    EXPECT_THAT(sizes.stages, ElementsAre(4, 0, 1, 0));
    EXPECT_THAT(sizes.labels, ElementsAre(testing::FieldsAre("here", kStageInit, 2)));
}

TEST(Assembler, ReachesLabelsBeyond64Kilobytes)
{
    std::string text = "jz far;";
    for (int i = 0; i < 10'000; ++i)
        text += "addps xmm0,a;";
    EXPECT_EQ(Int32At(Assembled(text + "far:")->Stage(kStage1), 2), 70'000);
}

TEST(Assembler, MakesVariables)
{
    EXPECT_THAT(VarsOf("float my_gain=1.5e-1; int n=-3; fld my_gain[1];"), ElementsAre("my_gain=0.150000/1", "n=-3/0"));
    EXPECT_THAT(VarsOf("float a[2]=3; float b[4]; float c[8]=rand(-1,.5);"),
                ElementsAre("a[2]=3.000000/0", "b[4]=Zero/0", "c[8]=rand(-1.000000,0.500000)/0"));
    EXPECT_THAT(VarsOf("movaps xmm0,a; float a=1.5; fld a[0];"), ElementsAre("a=0.000000/2", "a=1.500000/0"));
    EXPECT_THAT(VarsOf("movaps xmm0, a b ; fld ab[0];"), ElementsAre("a b=0.000000/1", "ab=0.000000/1"));
    EXPECT_THAT(VarsOf("mov padded[0],ecx; fld unknown[eax];"), ElementsAre("padded=0.000000/0"));
    EXPECT_EQ(Assembled("dfld sum[0];")->FindVar("sum")->GetKind(), VarKind::Double);
}

TEST(Assembler, DeclaresConnectors)
{
    const auto code = Assembled("polyin a; monoin b; polyboolin c; memin d; streamin e; streamboolin f;"
                                "polyout g; monoout h; polyboolout i; streamout j; streamboolout k;");
    using C = CodeConnector;
    EXPECT_THAT(code->Inputs(), ElementsAre(C{"a", 5}, C{"b", 6}, C{"c", 25}, C{"d", 35}, C{"e", 39}, C{"f", 44}));
    EXPECT_THAT(code->Outputs(), ElementsAre(C{"g", 5}, C{"h", 6}, C{"i", 25}, C{"j", 39}, C{"k", 44}));
}

TEST(Assembler, GivesEachCallerAUnitOfItsOwn)
{
    const char* const text = "stage 0; fld a[3]; stage 3; ret; movaps a,xmm0;";
    const auto first = Assembled(text);
    first->PatchVar("a", 16);
    first->PatchVar("a", 4192);
    EXPECT_THAT(first->Stage(kStageInit), IsBytes("D9 85 6C100000"));
    EXPECT_THAT(first->Stage(kStage3), IsBytes("C3 0F 29 85 60100000"));

    const auto second = Assembled(text);
    EXPECT_THAT(second->Stage(kStage3), IsBytes("C3 0F 29 85 00000000"));
    EXPECT_EQ(second->FindVar("a")->GetDataOffset(), -1);
}

TEST(Assembler, NamesTheLexemesOfAStatement)
{
    const std::string_view text = "a b: mov eax, x [1] /**/; fldcw w[0];";
    std::vector<std::pair<LexemeKind, std::string_view>> lexemes;
    for (const auto [kind, begin, end] : ReadAsmText(text).lexemes)
        lexemes.emplace_back(kind, text.substr(begin, end - begin));

    using enum LexemeKind;
    using testing::Pair;
    EXPECT_THAT(lexemes,
                ElementsAre(Pair(Label, "a b"), Pair(Punctuation, ":"), Pair(Keyword, "mov"), Pair(Register, "eax"),
                            Pair(Punctuation, ","), Pair(Name, "x"), Pair(Punctuation, "["), Pair(Digit, "1"),
                            Pair(Punctuation, "]"), Pair(Punctuation, ";")));
}

TEST(Snippet, AppendsToTheBuffer)
{
    Bytes memory(16);
    CodeBuffer buffer(memory);
    AssembleAsmSnippet("push ecx;", buffer);
    AssembleAsmSnippet("mov eax,[ebp+4144]; sub ecx,eax;", buffer);
    EXPECT_THAT(buffer.Bytes(), IsBytes("51 8B 85 30100000 2B C8"));
    EXPECT_TRUE(buffer.IsComplete());
}

TEST(Snippet, LeavesTheBufferIncompleteWhenItCannotStandAlone)
{
    for (const char* text : {"// note\nret;", "stage 2; ret;", "movaps xmm0,unplaced;"}) {
        Bytes memory(16);
        CodeBuffer buffer(memory);
        AssembleAsmSnippet(text, buffer);
        EXPECT_FALSE(buffer.IsComplete()) << text;
    }
}

TEST(CodeUnit, DumpsItself)
{
    const auto code = Assembled("polyin in; monoout out; float gain=0.5; stage 0; fld gain[0]; stage 1;"
                                "mulps xmm0,gain; pslld xmm0,1;");
    EXPECT_EQ(code->DumpText(),
              "----- inputs -----\r\ntype=5 name=in\r\n"
              "----- outputs -----\r\ntype=6 name=out\r\n"
              "----- vars -----\r\ngain=0.500000\r\n  0.2,1.3,\r\n"
              "----- stageInit -----\r\nsize=6\r\n000--D9 85 00 00 00 00 "
              "\r\n----- stage1 -----\r\nsize=12\r\n000--0F 59 85 00 00 00 00 66 0F 72 \r\n010--F0 01 "
              "\r\n----- stage2 -----\r\nsize2=0"
              "\r\n----- stage3 -----\r\nsize3=0");
}

} // namespace
