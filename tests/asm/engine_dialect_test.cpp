#include "asm_fixtures.h"

#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"

namespace {

TEST(EngineDialect, ReadsNamesLanesAndScales)
{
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
        EXPECT_EQ(MeasureAssembly(text), buffer.Size()) << text;
    }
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
