#include "engine/streams/input_rings.h"

#include "engine/streams/numbers.h"
#include "engine/streams/program/data_block.h"
#include "engine/streams/stream_engine.h"
#include "platform/text/text.h"

#include <algorithm>

std::string InputRings::PlaceText()
{
    return Format("push ebx; mov eax,ecx; mov ebx,eax; mov eax,[ebp+%d]; add eax,ebx; pop ebx;" // ECX counts from there
                  "and eax,%d; shl eax,2;",
                  kStartSampleOffset, kFrames - 1);
}

std::string InputRings::Text(int outputs) const
{
    std::string text = PlaceText();
    for (int out = 0; out < outputs; ++out) {
        const auto ring = m_rings.Ptr() + std::min<int>(out, m_rings.size() - 1); // no driver fills the last
        text += Format("push eax; add eax,%d; fld [eax]; fstp out%d[0]; pop eax;", AddressOf(ring), out);
    }
    return text;
}

void InputRings::Fill(std::span<const float* const> channels, int first, int frames) noexcept
{
    const int number = m_engine.GetSampleCount();
    for (size_t channel = 0; channel < std::min(channels.size(), m_rings.size()); ++channel)
        for (int frame = 0; frame < frames; ++frame)
            m_rings[channel][(number + frame) % kFrames] = NumberOrSilence(channels[channel][first + frame]);
}

void InputRings::Empty()
{
    for (auto& ring : m_rings)
        ring.fill(0);
}
