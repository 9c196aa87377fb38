#include "components/dsp/oscillators/generators.h"

#include "components/dsp/code_text.h"
#include "engine/streams/program/stream_program.h"
#include "engine/streams/stream_engine.h"

namespace {

constexpr const char* kRamp = R"(
    float var=0.0; float one=1.0; float half=0.5;
    {load phase}
    movaps xmm0,xmm1; movaps out0,xmm0;
    {advance phase}
)";

constexpr const char* kSine = R"(
    float var=0.0; float one=1.0; float mult=65536; float half=0.5;
    int mask=65535; int psine=sine;
    {load phase}
    movaps xmm0,xmm1; addps xmm0,in1; mulps xmm0,mult;
    cvtps2dq xmm2,xmm0; pand xmm2,mask; pslld xmm2,2; paddd xmm2,psine;     // four addresses in the table
                         movd eax,xmm2; fld [eax]; fstp out0[0];
    shufps xmm2,xmm2,57; movd eax,xmm2; fld [eax]; fstp out0[1];            // 57 turns the lanes down by one
    shufps xmm2,xmm2,57; movd eax,xmm2; fld [eax]; fstp out0[2];
    shufps xmm2,xmm2,57; movd eax,xmm2; fld [eax]; fstp out0[3];
    {advance phase}
)";

constexpr const char* kImpulse = R"(
    float freq=1.0; float zero=0.0;
    movaps xmm0,freq; movaps out0,xmm0;
    movaps xmm0,zero; movaps freq,xmm0;
)";

} // namespace

CInstDynRamp::CInstDynRamp(const Placement& placement) : Oscillator(placement)
{
    Recompile(Fill(kRamp, {{"load phase", LoadPhase("in1")}, {"advance phase", AdvancePhase("half")}}));
}

CInstDynSine::CInstDynSine(const Placement& placement) : Oscillator(placement)
{
    Recompile(Fill(kSine, {{"load phase", LoadPhase("in2")}, {"advance phase", AdvancePhase("half")}}));
}

CInstDynImpulse::CInstDynImpulse(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(kImpulse);
}

void CInstDynImpulse::L2R_Trigger(int, int)
{
    const StreamProgram* program = StreamsOf(GetSynth()).GetProgram();
    InstList consumers;
    Out(0).L2R_GetCompileInsts(NewTriggerId(), consumers);
    for (const CInst* consumer : consumers)
        if (VoiceBank* bank = program && !m_active ? program->FindBank(*consumer) : nullptr)
            m_active = bank->StartLoneVoice(*this);
}
