#include "components/dsp/samples/mem_stream.h"

#include "components/dsp/code_text.h"
#include "model/synth.h"

#include <cmath>

namespace {

/// Each half chooses by masks, and adds what is left of the two.
constexpr const char* kClampIntegers = R"(
    mov eax,{integer limit};
    movaps xmm0,[eax]; movaps xmm1,in1; movaps xmm2,xmm0; movaps xmm3,xmm1;
    pcmpgtd xmm0,xmm1; movaps xmm4,xmm0; andnps xmm0,xmm2; andps xmm4,xmm3; addps xmm0,xmm4;
    movaps xmm1,zero; movaps xmm2,xmm0; movaps xmm3,xmm1;
    pcmpgtd xmm0,xmm1; movaps xmm4,xmm0; andps xmm0,xmm2; andnps xmm4,xmm3; addps xmm0,xmm4;
    movaps waveindex,xmm0;
)";

} // namespace

float FloatLimit(int32_t lastIndex)
{
    const float nearest = lastIndex;
    return double{nearest} > lastIndex ? std::nextafter(nearest, 0.0f) : nearest;
}

MemStream::MemStream(const Placement& placement, int rowLength, int memInput)
    : TypedInputs(placement), m_rowLength(rowLength), m_memInput(memInput)
{
}

void MemStream::WriteCode()
{
    const Low<Cells>& cells = CellsOf(m_rowLength);
    Recompile(Fill(Text(), {{"clamp integers", kClampIntegers},
                            {"load block", "mov eax,{block}; mov eax,[eax];"},
                            {"block", AddressOf(cells, &Cells::block)},
                            {"float limit", AddressOf(cells, &Cells::floatLimit)},
                            {"integer limit", AddressOf(cells, &Cells::lastIndex)}}));
}

void MemStream::Refresh()
{
    TypedInputs::Refresh();
    Attach();
}

void MemStream::L2R_Trigger(int, int in)
{
    if (in == m_memInput)
        Attach();
}

void MemStream::Attach()
{
    CMem* mem = In(m_memInput).GetMem(NewTriggerId());
    if (mem == m_mem.First())
        return;
    m_mem.Take({mem});

    const int lengthBefore = std::exchange(m_rowLength, mem ? RowLengthOf(*mem) : m_rowLength);
    Publish(lengthBefore);
    if (m_rowLength != lengthBefore) {
        WriteCode();
        GetSynth().Compile();
    }
}

void MemStream::AllocateExtra(DataLayout& layout)
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    m_isInVoices = !layout.IsMono();
    m_use = m_isInVoices ? m_uses.lock() : nullptr;
}

void MemStream::Publish(int lengthBefore)
{
    Cells cells{};
    std::shared_ptr<const void> use;
    if (const CMem* mem = m_mem.First(); mem && CountElements(*mem) > 0) {
        use = mem->Use();
        cells.lastIndex.fill(CountElements(*mem) - 1);
        cells.floatLimit.fill(FloatLimit(cells.lastIndex[0]));
        cells.block = mem->Address();
    }
    Cells &before = *CellsOf(lengthBefore), &now = *CellsOf(m_rowLength);

    const std::scoped_lock lock(GetSynth().EngineLock());
    before = {};
    now = cells;
    m_uses = use;
    m_use = m_isInVoices ? use : nullptr;
}
