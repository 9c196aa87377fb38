#include "components/dsp/oscillators/counter.h"

#include "components/dsp/code_text.h"
#include "model/synth.h"

namespace {

constexpr const char* kText = R"(
    mov eax,{increment}; movaps xmm1,[eax];
    mov eax,{count}; movaps xmm0,[eax];
    movaps out0,xmm0;
    addps xmm0,xmm1; movaps [eax],xmm0;
)";

} // namespace

CInstMonoCounter::CInstMonoCounter(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(Fill(kText, {{"increment", AddressOf(m_increment)}, {"count", AddressOf(m_count)}}));
}

void CInstMonoCounter::L2R_Trigger(int, int)
{
    const std::scoped_lock lock(GetSynth().EngineLock()); // or the code could write the old count back
    *m_count = {};
}
