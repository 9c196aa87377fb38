#include "components/dsp/oscillators/lfos.h"

#include "components/dsp/code_text.h"

namespace {

constexpr const char* kRamp = R"(
    float var=0.0; float one=1.0;
    {every fourth sample}
        movaps xmm0,in0; addps xmm0,var;
        {wrap and keep}
        movaps out0,xmm0;
    end:
)";

constexpr const char* kSine = R"(
    float var=0.0; float one=1.0; float four=4.0; float mult=65536;
    {every fourth sample}
        movaps xmm0,in0; mulps xmm0,four; addps xmm0,var;
        {wrap and keep}
        addps xmm0,in1; mulps xmm0,mult;
        movaps out0,xmm0;
        {look up out0}
    end:
)";

std::string Complete(std::string_view text)
{
    return Fill(text, {{"every fourth sample", kEveryFourthSample},
                       {"wrap and keep", kWrapAndKeepPhase},
                       {"look up out0", LookUpSines("out0")}});
}

} // namespace

CInstPolySRamp::CInstPolySRamp(const Placement& placement) : Oscillator(placement)
{
    Recompile(Complete(kRamp));
}

CInstPolySSine::CInstPolySSine(const Placement& placement) : Oscillator(placement)
{
    Recompile(Complete(kSine));
}
