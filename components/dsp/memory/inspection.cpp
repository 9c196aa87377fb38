#include "components/dsp/memory/inspection.h"

#include "components/dsp/memory/mem.h"

void CInstMemToInt::L2R_Trigger(int id, int)
{
    const CMem* mem = In(0).GetMem(NewTriggerId());
    if (!mem)
        return;
    m_values = {AddressOf(mem->Address()), mem->Size()};
    TriggerOutputs(id);
}

int CInstMemReadByte::R2L_GetInt(int, int)
{
    constexpr int kNoMem = -9999, kOutside = 9999;
    const int index = In(kIndex).GetInt(NewTriggerId());
    const CMem* mem = In(kMem).GetMem(NewTriggerId());
    if (!mem)
        return kNoMem;
    return index >= 0 && index < mem->Size() ? mem->Data()[index] : kOutside;
}

void CInstMemWriteByte::L2R_Trigger(int, int in)
{
    if (in != kWrite)
        return;
    const int index = In(kIndex).GetInt(NewTriggerId()), byte = In(kByte).GetInt(NewTriggerId());
    const CMem* mem = In(kMem).GetMem(NewTriggerId());
    if (mem && index >= 0 && index < mem->Size())
        mem->Data()[index] = byte;
}

void CInstMemStereoToFloatArray::L2R_Trigger(int, int)
{
    m_outlines = {};
    const int step = In(kStep).GetInt(NewTriggerId());
    if (const CMem* mem = In(kMem).GetMem(NewTriggerId()); mem && step > 0)
        Outline(*mem, step);
    TriggerOutputsSeparately();
}

void CInstMemStereoToFloatArray::Outline(const CMem& mem, size_t step)
{
    const size_t width = mem.Channels() == CMem::kMono ? 1 : 2;
    const std::span<const float> samples = mem.Floats();
    const size_t frames = samples.size() / width;

    const auto outlineSide = [&](size_t side, FloatArray& lows, FloatArray& highs) {
        for (size_t first = 0; first < frames; first += step) {
            float low = samples[first * width + side], high = low;
            for (size_t frame = first; frame < std::min(first + step, frames); ++frame) {
                low = std::min(low, samples[frame * width + side]);
                high = std::max(high, samples[frame * width + side]);
            }
            lows.push_back(low);
            highs.push_back(high);
        }
    };
    outlineSide(0, m_outlines[kLeftMin], m_outlines[kLeftMax]);
    outlineSide(width - 1, m_outlines[kRightMin], m_outlines[kRightMax]);
}
