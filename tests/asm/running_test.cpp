/*
 * Runs assembled code for real and looks at the registers, variables and taps it leaves behind.
 * Most tests give a text to Assembled, build a CodeRunner from the result, run it and read
 * variables back by name. Tests of the entry stub instead fill a CodeBuffer, load it with LoadCode
 * and call the entry themselves. The rest covers how loops are left, how addresses wrap at 32 bits
 * and how variables get their first values.
 */
#include "asm_fixtures.h"

#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"
#include "asm/running/code_runner.h"
#include "asm/running/entry_stub.h"
#include "asm/running/loader.h"
#include "support/code/register_probe.h"

#include <cfenv>
#include <cmath>
#include <numbers>
#include <xmmintrin.h>

using testing::Each;
using testing::ElementsAre;

namespace {

/// While it lives, the thread computes as no stream should: towards zero, flushing denormals, x87 at single precision.
class ForeignSettings {
public:
    static constexpr uint32_t kMxcsr = 0xFFC0;
    static constexpr uint16_t kX87 = 0x0C7F;

    // The old state has to be saved before either register is changed. Tests keep the object in an
    // inner block, so that their later checks run with normal arithmetic again.
    ForeignSettings()
    {
        std::fegetenv(&m_before);
        _mm_setcsr(kMxcsr);
        asm volatile("fldcw %0" : : "m"(kX87));
    }
    ~ForeignSettings() { std::fesetenv(&m_before); }

private:
    std::fenv_t m_before;
};

TEST(EntryStub, GivesTheCallerBackAllItHad)
{
    Bytes memory(100);
    CodeBuffer buffer(memory);
    // Leaves two values on the x87 stack and may raise SSE exception flags through the division.
    // The second text overwrites general registers, ebp among them, and restores none, so all the
    // tidying is left to the stub.
    AssembleAsmSnippet("fld1; fldlg2; divps xmm0,xmm0;", buffer);
    AssembleText("mov eax,1; mov ebx,eax; mov esi,2; mov edi,3; mov ebp,4; ret;", {}, buffer);
    ASSERT_TRUE(buffer.IsComplete());

    bool kept = false;
    std::fenv_t after;
    {
        const ForeignSettings settings;
        kept = KeepsRegisters(LoadCode(buffer.Bytes()).Entry(), {});
        // Has to be read before the block ends, because the destructor of settings would replace
        // the state under test.
        std::fegetenv(&after);
        // The whole register is compared, so exception flags raised by the code must not get
        // through to the caller either.
        EXPECT_EQ(_mm_getcsr(), ForeignSettings::kMxcsr);
    }
    EXPECT_TRUE(kept);
    EXPECT_EQ(after.__control_word, ForeignSettings::kX87);
    // Two tag bits for each of the eight registers, and 11 means empty.
    EXPECT_EQ(after.__tags, 0xFFFF) << "the x87 stack is not empty";
}

TEST(EntryStub, RunsStreamsByItsOwnSettings)
{
    // Each variable tells one setting apart. As a float, the bits 3 are a denormal, and 3 + 3
    // gives 6 only if denormals aren't flushed. 2.75 becomes 3 when rounded to nearest but 2
    // towards zero. 1e8 + 1 is lost in single precision, and 1e17 + 1 is lost in double but not in
    // extended precision, where neighbouring values lie less than 1 apart.
    CodeRunner runner(*Assembled("int small=3; movaps xmm0,small; addps xmm0,small; movaps sum,xmm0;"
                                 "float x=2.75; cvtps2dq xmm0,x; movaps rounded,xmm0; fld x[0]; fistp rounded[1];"
                                 "float big=1e8; fld big[0]; fld1; fadd; fld big[0]; fsub; fstp one[0];"
                                 "float huge=1e17; fld huge[0]; fld1; fadd; fld huge[0]; fsub; fstp lost[0];"));
    {
        const ForeignSettings settings;
        runner.Run();
    }
    EXPECT_THAT(runner.Bits("sum"), Each(6u));
    EXPECT_THAT(runner.Bits("rounded"), Each(3u));
    EXPECT_EQ(runner.Get("one")[0], 1);
    EXPECT_EQ(runner.Get("lost")[0], 0) << "doubles have 53 bits, not 64";
}

TEST(EntryStub, CountsSamplesAndFillsEveryTap)
{
    Bytes memory(100);
    CodeBuffer buffer(memory);
    // ecx brings in the sample number; n[1] gets it as a float and n[2] gets one more. The last
    // two statements overwrite ebx and ecx, so the loop over the samples can't rely on what the
    // code leaves in them.
    const auto code = Assembled("mov eax,ecx; mov n[0],eax; fild n[0]; fst n[1]; fld1; fadd; fstp n[2];"
                                "mov ebx,0; mov ecx,eax;");
    code->PatchVar("n", 0);
    AssemblePrologue(buffer);
    buffer.Append(code->Stage(kStage1));
    AssembleEpilogue(buffer);
    const ExecutableMemory function = LoadCode(buffer.Bytes());

    const LowArray<float> block(4);
    std::array<float, 4> left{}, right{};
    const SampleTap taps[] = {{&block[1], left.data()}, {&block[2], right.data()}};
    // With a count of 0 the code must not run at all, so the block stays zero. The second call
    // starts at sample 10 and runs three times, which leaves the fourth place of both taps
    // untouched.
    RunSamples(function.Entry(), block.Ptr().As<uint8_t>(), 99, 0, taps);
    EXPECT_EQ(std::ranges::count(block, 0), 4);
    RunSamples(function.Entry(), block.Ptr().As<uint8_t>(), 10, 3, taps);
    EXPECT_THAT(left, ElementsAre(10, 11, 12, 0));
    EXPECT_THAT(right, ElementsAre(11, 12, 13, 0));
}

TEST(Running, StagesFollowOneAnotherInEachLane)
{
    // The stages are written in reverse, so the order in the text can't be what makes this pass.
    // RunInit runs stage 0 with in0 = 1, which sets two to 2. Each Run then goes through stages 1,
    // 2 and 3: out0 takes last, is doubled, and last takes in0. The output therefore lags one run
    // behind the input, with 0 first.
    CodeRunner runner(*Assembled("stage 3; movaps xmm0,in0; movaps last,xmm0;"
                                 "stage 2; movaps xmm0,out0; mulps xmm0,two; movaps out0,xmm0;"
                                 "stage 1; movaps xmm0,last; movaps out0,xmm0;"
                                 "stage 0; movaps xmm0,in0; addps xmm0,in0; movaps two,xmm0;"));
    EXPECT_THAT(runner.InputNames(), ElementsAre("in0"));
    runner.Set("in0", 1);
    runner.RunInit();
    runner.Set("in0", {1, 2, 3, 4});
    runner.Run();
    EXPECT_THAT(runner.Get("out0"), Each(0));
    runner.Run();
    EXPECT_THAT(runner.Get("out0"), ElementsAre(2, 4, 6, 8));
}

TEST(Running, AnOscillatorReadsTheSineTable)
{
    // Each sample moves on by 4096 bytes, or 1024 floats. The mask wraps at 262144 bytes, or 65536
    // floats, so a period takes 64 samples and the 200 samples wrap three times.
    CodeRunner runner(*Assembled("mov eax,ecx; shl eax,12; and eax,262143; add eax,sine; fld [eax]; fstp out0[0];"));
    std::array<float, 200> wave;
    runner.Render("out0", wave);
    for (size_t i = 0; i < wave.size(); ++i)
        ASSERT_NEAR(wave[i], std::sin(2 * std::numbers::pi * i / 64), 1e-7) << i;
}

TEST(Running, ALoopWalksAnArray)
{
    // eax runs from 64 down to 0 in steps of 16, one step for each of the five elements. Every
    // element is replaced by the sum so far, so the last one keeps 1.5 and the first gets 5 * 1.5
    // = 7.5.
    CodeRunner runner(*Assembled("float a[5]=1.5; mov eax,64;"
                                 "next: movaps xmm0,a[eax]; addps xmm0,sum; movaps sum,xmm0; movaps a[eax],xmm0;"
                                 "sub eax,16; jnl next;"));
    runner.Run();
    EXPECT_THAT(runner.Get("sum"), Each(7.5));
    EXPECT_THAT(runner.Floats("a").last(4), Each(1.5));
    EXPECT_THAT(runner.Floats("a").first(4), Each(7.5));
}

TEST(Running, ALongLoopFindsEverythingAsItWasInEachRound)
{
    // General registers, xmm registers and the x87 stack all carry values from round to round. The
    // x87 stack starts with 1, so it ends one higher than the sum. When the loop ends eax equals
    // 300000, so jg must not jump, or the results would not be stored.
    CodeRunner runner(*Assembled("float one=1; int turns=0; int carry=0; mov eax,0; mov ebx,0; fld1; movaps xmm7,one;"
                                 "next: add ebx,3; addps xmm0,xmm7; fld1; fadd; add eax,1; cmp eax,300000; jl next;"
                                 "jg end; mov turns[0],eax; mov turns[1],ebx; movaps sum,xmm0; fstp top[0]; end:"));
    runner.Run();
    EXPECT_THAT(runner.Bits("turns"), ElementsAre(300'000, 900'000, 0, 0));
    EXPECT_THAT(runner.Get("sum"), Each(300'000));
    EXPECT_EQ(runner.Get("top")[0], 300'001);
}

TEST(Running, ALoopWithoutEndIsLeftAndTheCallerFindsAllItHad)
{
    const ScopedValue hurry = WithPatience({});
    Bytes memory(100);
    CodeBuffer buffer(memory);
    // Never ends by itself, since push and pop leave the flags of the cmp alone and jz always
    // jumps. Each round also adds to the x87 stack and has values pushed for a while, so the loop
    // may be left with either stack in disorder.
    AssembleAsmSnippet("next: push eax; fld1; mov ebx,7; cmp ebx,7; push ebp; pop ebp; pop eax; jz next;", buffer);
    AssembleText("ret;", {}, buffer);
    ASSERT_TRUE(buffer.IsComplete());
    EXPECT_TRUE(KeepsRegisters(LoadCode(buffer.Bytes()).Entry(), {}));
    // A result other than 0 reports that the run was broken off.
    EXPECT_NE(RunCode(LoadCode(buffer.Bytes()).Entry(), {}, 0), 0);
}

TEST(Loader, WrapsIndexesAt32Bits)
{
    // The variables lie 16 bytes apart in the order a, b, c, so with eax = -16 an access to b
    // reaches a, and one to c reaches b. As an unsigned number -16 is 0xFFFFFFF0, and the address
    // is right only if the sum wraps at 32 bits.
    CodeRunner runner(*Assembled("float a[1]=3; float b[1]=4; float c=0; mov eax,-16;"
                                 "movaps xmm0,b[eax]; movaps out0,xmm0; fld b[eax]; fstp out1[0];"
                                 "addps xmm0,xmm0; movaps c[eax],xmm0; fld1; fstp b[eax];"));
    runner.Run();
    EXPECT_THAT(runner.Get("out0"), Each(3));
    EXPECT_EQ(runner.Get("out1")[0], 3);
    EXPECT_THAT(runner.Get("b"), Each(6));
    EXPECT_THAT(runner.Get("a"), ElementsAre(1, 3, 3, 3));
}

TEST(Loader, WrapsAnOffsetFromANegativeBase)
{
    const Low<int32_t> cell(77);
    // ebp becomes -8 and the offset is 8 too high, so the two cancel out. Variables are addressed
    // through ebp, so it has to be restored before out0 is written.
    CodeRunner runner(*Assembled("int base=-8; push ebp; mov ebp,base[0]; mov eax,[ebp+" +
                                 std::to_string(AddressOf(cell) + 8) + "]; pop ebp; mov out0[0],eax;"));
    runner.Run();
    EXPECT_EQ(runner.Bits("out0")[0], 77);
}

TEST(Loader, RefusesAJumpThatMissesEveryInstruction)
{
    // The first jump lands one byte into the five-byte mov, the other two far outside the code.
    for (const char* text : {"jnz 1; mov eax,5;", "jnz 1000;", "jnz -1000;"})
        EXPECT_THROW(CodeRunner(*Assembled(text)), LoadError) << text;
}

TEST(Variables, StartOneLaneAndLeaveTheOthers)
{
    CCode code;
    code.PatchVar(code.AddVar(std::make_unique<CVarDouble>("d", 1.0)), 0);
    code.PatchVar(code.AddVar(std::make_unique<CVarFloatArray>("a", 2, ArrayFill{ArrayFill::Mode::Value, 2})), 32);
    code.AddVar(std::make_unique<CVarInt>("unplaced", -1));

    std::array<float, 16> block{};
    for (const auto& var : code.Vars())
        var->InitialiseLane(block.data(), 1);
    const float highHalfOfOne = 1.875;
    // Lane 1 of the double takes floats 2 and 3; the low half of 1.0 is zero, and the high half,
    // 0x3FF00000, reads as 1.875. The array starts at byte 32, which is float 8, so lane 1 of its
    // two elements is at 9 and 13. The variable without an offset writes nothing.
    EXPECT_THAT(block, ElementsAre(0, 0, 0, highHalfOfOne, 0, 0, 0, 0, 0, 2, 0, 0, 0, 2, 0, 0));
}

TEST(Variables, NoiseFillsItsRange)
{
    CodeRunner runner(*Assembled("float noise[1000]=rand(-3,5);"));
    const auto [low, high] = std::ranges::minmax(runner.Floats("noise"));
    EXPECT_THAT(low, testing::AllOf(testing::Ge(-3), testing::Lt(-2.5)));
    EXPECT_THAT(high, testing::AllOf(testing::Gt(4.5), testing::Le(5)));
}

} // namespace
