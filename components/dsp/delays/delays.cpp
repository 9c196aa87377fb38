#include "components/dsp/delays/delays.h"

#include "components/dsp/code_text.h"
#include "model/synth.h"

#include <algorithm>

namespace {

constexpr const char* kDelay = R"(
    stage 2;
    mov eax,{position}; mov eax,[eax]; and eax,{mask}; shl eax,2; add eax,{ring};
    fld [eax]; fstp out0[0];

    stage 3;
    mov eax,{position}; mov eax,[eax]; and eax,{mask}; shl eax,2; add eax,{ring};
    {store input}

    mov eax,{position}; inc [eax];
    mov eax,{length}; push ebx; mov ebx,[eax];
    mov eax,{position}; mov eax,[eax]; cmp eax,ebx; jnz end;
        mov eax,{position}; mov [eax],0;                            // wrap at the length
    end:
    pop ebx;
)";

constexpr const char* kOneSample = R"(
    float prev=0.0;
    stage 3; movaps xmm0,in0; movaps prev,xmm0;
    stage 2; movaps xmm0,prev; movaps out0,xmm0;
)";

} // namespace

CInstDynDelay::CInstDynDelay(const Placement& placement) : TypedInputs(placement)
{
    Recompile(Fill(kDelay, {{"store input", StoreNumber("in0")},
                            {"position", AddressOf(m_position)},
                            {"length", AddressOf(m_length)},
                            {"ring", AddressOf(m_ring)},
                            {"mask", kRingSize - 1}}));
}

void CInstDynDelay::Refresh()
{
    TypedInputs::Refresh();
    L2R_Trigger(NewTriggerId(), kLength);
}

void CInstDynDelay::L2R_Trigger(int id, int)
{
    const int length = In(kLength).IsLinked() ? std::clamp(In(kLength).GetInt(id), 1, kRingSize - 1) : kDefaultLength;

    const std::scoped_lock lock(GetSynth().EngineLock());
    *m_length = length;
    *m_position = 0;
    Empty();
}

void CInstDynDelay::AllocateExtra(DataLayout& layout)
{
    layout.AddMemory(*this, *this);
}

void CInstDynDelay::Empty()
{
    const std::scoped_lock lock(GetSynth().EngineLock()); // during a compile, the program before it still plays
    std::fill_n(m_ring.begin(), *m_length, 0.0f);
}

CInstDynDelaySample::CInstDynDelaySample(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile(kOneSample);
}

CInstStreamDelay::CInstStreamDelay(const Placement& placement) : CInstDynBase2(placement)
{
    Recompile("movaps xmm0,in0; movaps out0,xmm0;");
}
