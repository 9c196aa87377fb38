#include "components/dsp/filters/glide.h"

namespace {

// The comparisons: 0 is equal, 4 not equal, 6 greater.
constexpr const char* kText = R"(
    float retri=0; float cnt=0; float prevIn=0; float step=0;
    float F0=0; float F1=1; float F128=128;

    movaps xmm7,out0;
    mov eax,ecx; and eax,127; cmp eax,0; jnz endCalcStep;

        // Count down to 1. A change starts the count again, except in the very first block.
        movaps xmm0,cnt; movaps xmm2,xmm0; movaps xmm3,xmm0; subps xmm0,F128;
        movaps xmm6,in0; movaps xmm1,prevIn; cmpps xmm1,xmm6,4;
        movaps xmm4,in1; addps xmm4,F128; cmpps xmm2,F0,6; subps xmm4,xmm3;
        andps xmm1,xmm2; andps xmm1,xmm4; addps xmm0,xmm1; maxps xmm0,F1;
        movaps cnt,xmm0;

        // The way that is left, over the samples that are left.
        movaps xmm3,xmm0; cmpps xmm0,F1,6;
        movaps xmm4,xmm6; subps xmm6,xmm7; movaps xmm2,xmm6; divps xmm2,xmm3;
        andps xmm0,xmm2;
        movaps step,xmm0;

        // Without a step, jump to the input.
        movaps xmm2,xmm0; cmpps xmm0,F0,4; andps xmm7,xmm0;
        cmpps xmm2,F0,0; andps xmm2,xmm4; addps xmm7,xmm2;
        movaps out0,xmm7;
        movaps prevIn,xmm4;

    endCalcStep:
    addps xmm7,step;
    movaps out0,xmm7;
)";

} // namespace

CInstGlide::CInstGlide(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(kText);
}
