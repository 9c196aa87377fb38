#include "components/dsp/delays/delays.h"

#include "components/dsp/code_text.h"
#include "engine/streams/numbers.h"
#include "model/synth.h"

#include <algorithm>

namespace {

constexpr const char* kDelay = R"(
    stage 2;
    mov eax,{position}; mov eax,[eax]; and eax,{mask}; shl eax,2; add eax,{ring};
    fld [eax]; fstp out0[0];

    stage 3;
    mov eax,{position}; mov eax,[eax]; and eax,{mask}; shl eax,2; add eax,{ring};
    fld in0[0]; fstp [eax];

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
    Recompile(Fill(kDelay, {{"position", AddressOf(m_position)},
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
    *m_position = m_checked = 0;
    Empty();
}

void CInstDynDelay::AllocateExtra(DataLayout& layout)
{
    layout.AddMemory(*this, *this);
    layout.AddBufferTask(*this);
}

/// A sample that is no number would go round in an echo for ever. Only those are looked at that have come since.
void CInstDynDelay::ProcessBuffer(int) noexcept
{
    const auto check = [this](int first, int end) {
        for (int at = first; at < end; ++at)
            m_ring[at] = NumberOrSilence(m_ring[at]);
    };
    const int position = *m_position, checked = std::exchange(m_checked, position);
    if (checked >= position) // the code has come round
        check(checked, *m_length);
    check(checked < position ? checked : 0, position);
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
