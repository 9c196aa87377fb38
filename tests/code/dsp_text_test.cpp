/// The assembler text that the DSP code compiler writes. dsp_run_test.cpp runs it.

#include "code/dsp/compiler.h"
#include "platform/text/text.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

/// With a bar for each line break.
std::string Translate(const std::string& text)
{
    return ReplaceAll(CompileEasyCode(text).text, "\r\n", "|");
}

/// The lines once for each lane, with # for its number.
std::string EachLane(const std::string& lines)
{
    std::string all;
    for (const char* lane : {"0", "1", "2", "3"})
        all += ReplaceAll(lines, "#", lane);
    return all;
}

/// The same, with @ for the lines that put the lane's offset within an array into eax.
std::string EachArrayLane(const std::string& lines)
{
    std::string all;
    for (int lane = 0; lane < 4; ++lane) {
        const std::string offset = Format("mov eax,vlIntVarArrayIndex[%d];|shl eax,4;|", lane);
        all += offset + (lane ? Format("add eax,%d;|", 4 * lane) : "") + ReplaceAll(lines, "#", std::to_string(lane));
    }
    return all;
}

const std::string kSineLanes = EachLane("fld vlIntVarTemp[#];|fistp vlIntVarTemp[#];|mov eax,vlIntVarTemp[#];|"
                                        "and eax,65535;|shl eax,2;|add eax,sine;|fld [eax];|fstp vlIntVarTemp[#];|");

std::string WholeTurns(const std::string& xmm, const std::string& turns)
{
    return ReplaceAll("cvtps2dq @," + turns + ";|cvtdq2ps @,@;|mulps @,F65536;|movaps vlIntVarTemp,@;|", "@", xmm);
}

} // namespace

TEST(DspText, WholeTranslations)
{
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"// nothing\r\n/* at all */", ""},
        {"\uFEFFfloat\xA0x,\u00A0y;", "float x=0;|float y=0;|"},
        {"streamin a; streamout  b ; float s; s = a*0.5 + s*0.5;",
         "streamin a;streamout  b ;float s=0;|float F0P5=0.5;|movaps xmm0,a;|mulps xmm0,F0P5;|movaps xmm1,s;|"
         "mulps xmm1,F0P5;|addps xmm0,xmm1;|//Assignment> sLeft=xmm0|movaps s,xmm0;|"},
        {"float x=1, x=2, w[4]=rand(-1,1), v[2], u[1]=3, y; x = -2; y = 1e6;",
         "float x=1;|float wmax=3;|float vmax=1;|float umax=0;|float y=0;|float FM2=-2;|float F1eA06=1e+06;|"
         "float w[4]=rand(-1,1);|float v[2];|float u[1]=3;|"
         "//Assignment> sLeft=FM2|movaps xmm0,FM2;|movaps x,xmm0;|"
         "//Assignment> sLeft=F1eA06|movaps xmm0,F1eA06;|movaps y,xmm0;|"},
        {"float t[4], i; t[i] = i;",
         "float vlIntVarTemp=0.0;|int vlIntVarArrayIndex=0;|float vlIntVarZero=0;|float tmax=3;|float i=0;|"
         "float t[4];|//ArrayIndex> sLeft=i|//ArrayIndex> m_sAssignVar=t|movaps xmm0,i;|maxps xmm0,vlIntVarZero;|"
         "minps xmm0,tmax;|cvtps2dq xmm0,xmm0;|movaps vlIntVarArrayIndex,xmm0;|//AssignmentArray> sLeft=i|push eax;|" +
             EachArrayLane("fld i[#];|fstp t[eax];|") + "pop eax;|"},
        {"stage(2){ hop(16){} hop(6){} hop(1){} } loop(3){} loop(1){}",
         "stage2;|mov eax,ecx;|and eax,15;|cmp eax,0;|jnz end0;|end0:|mov eax,ecx;|cmp eax,0;|jnz end1;|end1:|stage1;|"
         "push eax;|mov eax,3;|start0:|push eax;|pop eax;|add eax,-1;|cmp eax,0;|jnz start0;|pop eax;|"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Translate(text), expected) << text;
}

TEST(DspText, Expressions)
{
    const std::string remainder =
        EachLane("fld vlIntVarTemp2[#];|fld vlIntVarTemp[#];|fprem;|fstp vlIntVarTemp[#];|fstp st(0);|");
    const std::pair<std::string, std::string> cases[] = {
        {"a+b<a", "movaps xmm0,b;|cmpps xmm0,a,1;|movaps xmm1,a;|addps xmm1,xmm0;|"},
        {"(a-b)>=(a|b)", "movaps xmm0,a;|subps xmm0,b;|movaps xmm1,a;|orps xmm1,b;|cmpps xmm0,xmm1,5;|"},
        {"max(a,b)", "movaps xmm0,b;|maxps xmm0,a;|"},
        {"min(a/b,a&b)", "movaps xmm0,a;|divps xmm0,b;|movaps xmm1,a;|andps xmm1,b;|minps xmm0,xmm1;|"},
        {"a%b", "movaps xmm0,a;|movaps vlIntVarTemp,xmm0;|movaps xmm0,b;|movaps vlIntVarTemp2,xmm0;|" + remainder +
                    "movaps xmm0,vlIntVarTemp;|"},
        {"cos1(a*b)", "movaps xmm0,a;|mulps xmm0,b;|" + WholeTurns("xmm1", "xmm0") +
                          "movaps xmm1,xmm0;|mulps xmm1,F65536;|addps xmm1,F16384;|subps xmm1,vlIntVarTemp;|"
                          "movaps vlIntVarTemp,xmm1;|" +
                          kSineLanes + "movaps xmm0,vlIntVarTemp;|"},
        {"tan1(a)", WholeTurns("xmm0", "a") +
                        "movaps xmm0,a;|mulps xmm0,F65536;|addps xmm0,F16384;|subps xmm0,vlIntVarTemp;|"
                        "movaps vlIntVarTemp,xmm0;|" +
                        kSineLanes + "movaps xmm0,vlIntVarTemp;|" + WholeTurns("xmm1", "a") +
                        "movaps xmm1,a;|mulps xmm1,F65536;|subps xmm1,vlIntVarTemp;|movaps vlIntVarTemp,xmm1;|" +
                        kSineLanes + "movaps xmm1,vlIntVarTemp;|divps xmm1,xmm0;|"},
        {"t[a]", "//ArrayIndexFrom> sLeft=a|movaps xmm0,a;|maxps xmm0,vlIntVarZero;|minps xmm0,tmax;|"
                 "cvtps2dq xmm0,xmm0;|movaps vlIntVarArrayIndex,xmm0;|push eax;|" +
                     EachArrayLane("fld t[eax];|fstp vlIntVarTemp[#];|") + "movaps xmm0,vlIntVarTemp;|pop eax;|"},
    };
    for (const auto& [expression, expected] : cases)
        EXPECT_THAT(Translate("float a, b, t[2]; a = " + expression + ";"),
                    HasSubstr("float t[2];|" + expected + "//Assignment>"));
}

TEST(DspText, NumbersHaveAsManyDigitsAsTheyNeed)
{
    EXPECT_THAT(Translate("float x = 1048577; x = 0.1 + 3.14159265;"),
                AllOf(HasSubstr("x=1048577;"), HasSubstr("F0P1=0.1;"), HasSubstr("F3P1415927=3.1415927;")));
}

TEST(DspText, ReadingStopsAtTheWordThatDoesNotFit)
{
    struct Case {
        std::string misfit;
        int line;
        std::string reason;
    };
    const std::string fits = "float a, ab, t[2]; a = a*-2 - 2;\r\n";
    const Case cases[] = {
        {"abc = 1;", 2, "\"abc\" isn't declared"},
        {"a = b;", 2, "\"b\" isn't declared"},
        {"A = a;", 2, "\"a\" is"},
        {"a = a * -a;", 2, "a sign"},
        {"a = 1\r\n", 2, "\";\" is missing at the end"},
        {"a = 1\r\nab = 2;", 2, "\";\" is missing at the end"},
        {"a = 2a;", 2, "an operator is missing"},
        {"a = sqrt(a);", 2, "no function"},
        {"a[0] = 1;", 2, "\"a\" is no array"},
        {"t = 1;", 2, "\"t\" is an array"},
        {"a = max(a);", 2, "two values"},
        {"float c;", 2, "at the top"},
        {"stage(4){}", 2, "0, 1, 2 and 3"},
        {"stage(1){\r\n a = 1;\r\n a = x;\r\n}", 4, "\"x\" isn't declared"},
        {"hop(2){\r\n loop(2){} }", 3, "\"loop\" can't stand within"},
        {"hop(2){\r\n a = 1; //", 2, "never closed"},
        {"a = /* open", 2, "never closed"},
        {"if (a > 1) a = 1;", 2, "no \"if\""},
        {"a = " + std::string(100'000, '('), 2, "too deeply"},
    };
    EXPECT_FALSE(CompileEasyCode(fits + "// the end").stop);
    for (const auto& [misfit, line, reason] : cases) {
        const DspTranslation translation = CompileEasyCode(fits + misfit + " ab = 7;");
        ASSERT_TRUE(translation.stop) << misfit.substr(0, 20);
        EXPECT_EQ(translation.stop->line, line) << misfit.substr(0, 20);
        EXPECT_THAT(translation.stop->reason, HasSubstr(reason));
        EXPECT_THAT(translation.text, HasSubstr("subps"));
        EXPECT_THAT(translation.text, Not(HasSubstr("F7")));
    }
}

TEST(DspText, AVariableMayBeginLikeADeclaration)
{
    EXPECT_THAT(Translate("float a, floating; floating = a;"), HasSubstr("movaps floating,xmm0;"));
    EXPECT_THAT(Translate("float a, floating; floating = 2;"), HasSubstr("float ing=2;"));
}

TEST(DspText, ALoopThatIsNotClosedLeavesOnlyItsBody)
{
    EXPECT_EQ(Translate("float a, b; a = b; loop(2){ b = a;"),
              "float a=0;|float b=0;|//Assignment> sLeft=a|movaps xmm0,a;|movaps b,xmm0;|");
}

TEST(DspText, WhatWouldFreezeOrExhaustTheProgramIsRefused)
{
    const std::pair<std::string, bool> cases[] = {
        {"loop(100000000){ b = b + 1; }", true},
        {"loop(99999999999999){}", true},
        {"loop(40000){ b = b + 1; } stage(3){ loop(40000){ b = b + 1; } }", true},
        {"stage(0){ loop(100000000){ b = b + 1; } }", true},
        {"float t[268435456];", true},
        {"float t[3000000], u[3000000];", true},
        {"loop(1000){ b = b + 1; }", false},
        {"float t[1500000]; stage(0){ loop(1500000){ t[b] = sin1(b); b = b + 1; } }", false},
    };
    for (const auto& [text, refused] : cases) {
        const DspTranslation translation = CompileEasyCode("streamout b; " + text);
        EXPECT_EQ(translation.refusal.has_value(), refused) << text;
        EXPECT_EQ(translation.text == "streamout b;", refused) << text;
    }
}
