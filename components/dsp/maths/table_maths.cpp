#include "components/dsp/maths/table_maths.h"

#include "components/dsp/code_text.h"

namespace {

// The table has 65,536 entries, so a cosine lies 16,384 further on.

constexpr const char* kSine = R"(
    float max=0.997; float mult=65536; float four=0.25;
    {every fourth sample}
        movaps xmm0,in0; minps xmm0,max; mulps xmm0,mult; mulps xmm0,four;
        movaps out0,xmm0;
        {look up out0}
    end:
)";

constexpr const char* kCosine = R"(
    float max=0.997; float four=0.25; float mult=65536; float add=16384;
    {every fourth sample}
        movaps xmm0,in0; minps xmm0,max; mulps xmm0,mult; mulps xmm0,four; addps xmm0,add;
        movaps out0,xmm0;
        {look up out0}
    end:
)";

constexpr const char* kTangent = R"(
    float mult=65536; float add=16384;
    movaps xmm0,in0; mulps xmm0,mult; addps xmm0,add;
    movaps out0,xmm0;
    {look up out0}
)";

std::string Complete(std::string_view text)
{
    return Fill(text, {{"every fourth sample", kEveryFourthSample}, {"look up out0", LookUpSines("out0")}});
}

} // namespace

CInstDynMathSine::CInstDynMathSine(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Complete(kSine));
}

CInstDynMathCosine::CInstDynMathCosine(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Complete(kCosine));
}

CInstDynMathTan::CInstDynMathTan(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Complete(kTangent));
}
