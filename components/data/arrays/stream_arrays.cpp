#include "components/data/arrays/stream_arrays.h"

#include "model/synth.h"
#include "platform/text/text.h"

// Float Array to Poly

CInstGraphToPoly::CInstGraphToPoly(const Placement& placement) : CInstDynBase2(placement)
{
    std::string lanes;
    // clang-format off
    for (int lane = 0; lane < kLaneCount; ++lane)
        lanes += Format(
            "mov eax,in1[%d]; and eax,%d; shl eax,2; mov ebx,eax;" // the entry's distance from the first
            "mov eax,%d; mov eax,[eax]; add eax,ebx;"
            "fld [eax]; fstp out0[%d];",
            lane, kTableSize - 1, AddressOf(m_tableAddress), lane);
    // clang-format on
    Recompile("push ebx;" + lanes + "pop ebx;");
}

void CInstGraphToPoly::Refresh()
{
    if (const FloatArray* array = In(kArray).GetFloatArray(NewTriggerId()))
        std::copy_n(array->begin(), std::min(array->size(), m_table.size()), m_table.begin());
}

void CInstGraphToPoly::R2L_SetInOutType(int id, ConnectorType type, int)
{
    if (m_typeRequest.Enter(id))
        In(kIndex).SetInOutType(id, type);
}

// Poly to Graph

CInstPolyToGraph::CInstPolyToGraph(const Placement& placement) : CInstPassingCapture(placement)
{
    static_assert((kLength & (kLength - 1)) == 0); // the last index is a mask, too
    // clang-format off
    Recompile(Format(
        "float counter=0.0; float index=0.0; float constOne=1.0; float size=%d;"
        "movaps xmm0,in0; movaps out0,xmm0;"
        "fld counter[0]; fistp index[0]; mov eax,index[0]; and eax,%d; shl eax,4; add eax,%d;" // its cell
        "fld in0[0]; fstp [eax];"
        "movaps xmm0,counter; addps xmm0,constOne; minps xmm0,size; movaps counter,xmm0;", // step
        kLength - 1, kLength - 1, AddressOf(m_cells)));
    // clang-format on
}

void CInstPolyToGraph::L2R_Trigger(int, int in)
{
    if (in == kGet)
        Out(kArray).SendTrigger(NewTriggerId());
}

const FloatArray* CInstPolyToGraph::R2L_GetFloatArray(int, int)
{
    m_samples.resize(kLength);
    for (int cell = 0; cell < kLength; ++cell)
        m_samples[cell] = m_cells[cell * kLaneCount];
    return &m_samples;
}

// Mono to Graph

CInstMonoToGraph::CInstMonoToGraph(const Placement& placement) : CInstPassingCapture(placement)
{
    Recompile(m_ring.Text());
    m_samples.resize(CaptureRing::kUsualLength / 2);
}

const FloatArray* CInstMonoToGraph::R2L_GetFloatArray(int, int)
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    std::copy_n(m_ring.cells.begin(), m_samples.size(), m_samples.begin());
    return &m_samples;
}
