#include "components/dsp/envelopes/envelope_control.h"

namespace {

constexpr const char* kText = R"(
    float stage=1.0; float stageOn=0.5; float stageExecute=2.5; float stageRelease=3.5; float stageFree=4.5;
    float one=1.0; float two=2.0; float five=5.0; float fastRelease=0.0;

    movaps xmm1,fastRelease; movaps out1,xmm1;
    movaps xmm1,stage; movaps out0,xmm1;

    // 1 becomes 3.
    movaps xmm2,xmm1; movaps xmm3,xmm1; cmpps xmm2,stageOn,5; cmpps xmm3,stageExecute,2; andps xmm3,xmm2;
    andps xmm3,two; addps xmm1,xmm3;

    // Anything becomes 5 where End is true.
    movaps xmm2,five; movaps xmm3,xmm1; subps xmm2,xmm3;
    movaps xmm4,in0; andps xmm4,xmm2; addps xmm1,xmm4;
    movaps stage,xmm1;
)";

} // namespace

CInstPolyADSRsrStage::CInstPolyADSRsrStage(const Placement& placement) : CInstPolyADSRBase(placement)
{
    Recompile(kText);
}

void CInstPolyADSRsrStage::PolyEnvRelease(int id, CSoundProcess& process, int lane)
{
    BindToVoice(process, lane, In(kHold).GetBoolean(id) ? Hold::UntilEnded : Hold::Never);
}
