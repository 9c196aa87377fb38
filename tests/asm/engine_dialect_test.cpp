/*
 * Checks that the engine's own assembly dialect turns text into known bytes, floats, colours and
 * listings. Code goes into a CodeBuffer over memory that the test owns, a whole function in the
 * order prologue, body, epilogue. A text that stops or a buffer that is too small leaves the
 * function incomplete, and the epilogue that follows doesn't mend that.
 */
#include "asm_fixtures.h"

#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {

using enum CodeColour;
// The order has to match the letters MBLWY, since the colour test picks a letter by the colour's
// index here.
constexpr CodeColour kColours[] = {Magenta, Blue, Lime, White, Yellow};

TEST(EngineDialect, ReadsNamesLanesAndScales)
{
    // The first of two equal names wins: mono[2] is 16 + 2 * 4 = 24, hex 18. Case counts, and an
    // unknown name has offset -1, so lost[1] is -1 + 4 = 3. A scale of 3 is encoded as 1, and the
    // mov to esi gives no bytes without stopping the text.
    const std::pair<const char*, const char*> cases[] = {
        {"movaps xmm0,poly; fld mono[2];", "0F 28 85 20000000  D9 85 18000000"},
        {"movaps xmm0,Poly; fld lost[1];", "0F 28 85 FFFFFFFF  D9 85 03000000"},
        {"movaps dword ptr [ebp + eax*4 +0],xmm0;", "0F 29 84 85 00000000"},
        {"mov edi,dword ptr[ebp+eax*3+16];", "8B BC 05 10000000"},
        {"mov esi,dword ptr[ebp+eax*4+16];", ""},
        {"float one=1.0; jl -20 ;", "0F 8C ECFFFFFF"},
    };
    for (const auto& [text, bytes] : cases) {
        Bytes memory(32);
        CodeBuffer buffer(memory);
        EXPECT_FALSE(AssembleText(text, {{"mono", 16}, {"poly", 32}, {"mono", 48}}, buffer)) << text;
        EXPECT_THAT(buffer.Bytes(), IsBytes(bytes)) << text;
        // The measuring pass gets no names, so a statement's size must not depend on where its
        // variables lie.
        EXPECT_EQ(MeasureAssembly(text), buffer.Size()) << text;
    }
}

TEST(EngineDialect, CollectsFloatsAndColours)
{
    const std::string text = "float one=1.0; movaps xmm0,one; movaps xmm0,two;mov ebp,edi;";
    const std::vector<CALDecFloat> floats = CollectAssemblyFloats(text + "float half=-0.5;");
    ASSERT_EQ(floats.size(), 2u);
    EXPECT_EQ(floats[1].name, "half");
    EXPECT_EQ(floats[1].value, -0.5f);

    std::string painted(text.size(), ' ');
    for (const auto& [start, end, colour] : GetAssemblyFormats(text, {{"one", 0}}))
        painted.replace(start, end - start, end - start, "MBLWY"[std::ranges::find(kColours, colour) - kColours]);
    EXPECT_EQ(text + '\n' + painted, text + "\n"
                                            "MMMMM LLL YYYW MMMMMM BBBB LLLW MMMMMM BBBB    W           W");

    // The whole listing arrives as one message; the declaration adds no line to it, and the
    // unknown name shows up as -1.
    ShowAssemblyListing(text, {{"one", 16}});
    EXPECT_THAT(TakeMessages(), testing::ElementsAre("movaps xmm0,dword ptr[ebp+16]\r\n"
                                                     "movaps xmm0,dword ptr[ebp+-1]\r\nmov ebp,edi;\r\n"));
}

TEST(EngineDialect, AFunctionWithATextThatStopsIsIncomplete)
{
    for (const char* text : {"mov ebp, edi;", "push ecx;", "mov eax,[eax] ;", "fst\tmono[0];", "fld mono[4];",
                             "mov eax,4294967296;", "// note"}) {
        Bytes memory(32);
        CodeBuffer buffer(memory);
        AssemblePrologue(buffer);
        EXPECT_TRUE(AssembleText(text, {}, buffer)) << text;
        AssembleEpilogue(buffer);
        EXPECT_FALSE(buffer.IsComplete()) << text;
    }
}

TEST(EngineDialect, SoIsOneThatDoesNotFit)
{
    // 3 bytes of prologue, two movaps of 7 and 2 bytes of epilogue. Size() goes on counting past
    // the capacity, while the bytes behind it must keep their 0xEE.
    constexpr int kFullSize = 19;
    for (const int capacity : {kFullSize, kFullSize - 1, 5}) {
        Bytes memory(32, 0xEE);
        CodeBuffer buffer({memory.begin(), memory.begin() + capacity});
        AssemblePrologue(buffer);
        AssembleCopy(16, 32, buffer);
        AssembleEpilogue(buffer);

        EXPECT_EQ(buffer.Size(), kFullSize);
        EXPECT_THAT(ByteSpan(memory).subspan(capacity), testing::Each(0xEE));
        if (capacity == kFullSize)
            EXPECT_THAT(buffer.Bytes(), IsBytes("55 8B EF  0F 28 85 10000000  0F 29 85 20000000  5D C3"));
        else
            EXPECT_FALSE(buffer.IsComplete());
    }
}

} // namespace
