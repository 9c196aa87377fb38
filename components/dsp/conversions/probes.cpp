#include "components/dsp/conversions/probes.h"

#include "engine/streams/stream_engine.h"
#include "platform/text/text.h"

#include <algorithm>

void CInstStreamProbe::Register()
{
    StreamsOf(GetSynth()).Probes().Add(*this);
}

void CInstStreamProbe::Unregister()
{
    StreamsOf(GetSynth()).Probes().Remove(*this);
}

void CInstStreamProbe::L2R_ReLink(int id, int)
{
    StreamsOf(GetSynth()).ReLink(id, StreamEngine::Rerouted::MonoSection);
}

void CInstStreamProbe::L2R_ReLinkAll(int id, int)
{
    if (m_relinkPass.Enter(id))
        In(0).SetInOutType(NewTriggerId(), ConnectorType::Mono);
}

// Mono to Float

CInstMonoToFloat::CInstMonoToFloat(const Placement& placement) : CInstStreamProbe(placement)
{
    Recompile(Format("mov eax,%d; fld in0[0]; fstp [eax];", AddressOf(m_sampled)));
}

void CInstMonoToFloat::L2R_Trigger(int id, int)
{
    const float sampled = m_sampled->load(std::memory_order_relaxed);
    if (std::exchange(m_sent, sampled) != sampled)
        Out(0).SendTrigger(id);
}

// Mono to Graph

std::string CaptureRing::Text() const
{
    const int32_t index = AddressOf(writeIndex), mask = cells.size() - 1;
    // clang-format off
    return Format(
        "mov eax,%d; mov eax,[eax]; and eax,%d; shl eax,2; add eax,%d; fld in0[0]; fstp [eax];" // store
        "mov eax,%d; inc [eax];"                                                                // step
        "mov eax,%d; push ebx; mov ebx,[eax]; mov eax,%d; mov eax,[eax]; cmp eax,ebx; jnz end;" // wrap at the length
        "mov eax,%d; mov [eax],0;"
        "end: pop ebx;"
        "movaps xmm0,in0; movaps out0,xmm0;",
        index, mask, AddressOf(cells), index, AddressOf(length), index, index);
    // clang-format on
}

CInstMonoToGraph2::CInstMonoToGraph2(const Placement& placement) : CInstStreamProbe(placement)
{
    Recompile(m_ring.Text());
}

void CInstMonoToGraph2::Refresh()
{
    CInstStreamProbe::Refresh();
    SetLength(NewTriggerId());
}

void CInstMonoToGraph2::L2R_Trigger(int id, int in)
{
    if (in != kLength && in != kTake)
        return;
    in == kLength ? SetLength(id) : TakeSnapshot();
    Out(0).SendTrigger(id);
}

void CInstMonoToGraph2::SetLength(int id)
{
    const int length =
        In(kLength).IsLinked() ? std::clamp(In(kLength).GetInt(id), 1, kRingSize) : CaptureRing::kUsualLength;
    m_snapshot.resize(length);

    const std::scoped_lock lock(GetSynth().EngineLock());
    *m_ring.writeIndex = 0;
    *m_ring.length = length;
}

void CInstMonoToGraph2::TakeSnapshot()
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    const float* first = m_ring.cells.begin();
    std::rotate_copy(first, first + *m_ring.writeIndex, first + *m_ring.length, m_snapshot.begin());
}
