#include "plugin/block.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

struct EventHead {
    int32_t frame;
    uint32_t size;
};

} // namespace

Transport Transport::After(int frames, double sampleRate) const
{
    Transport later = *this;
    if (!playing)
        return later;
    later.samplePosition += frames;
    later.quarterNotes += frames * tempo / (60 * sampleRate);
    const double bar = 4.0 * numerator / denominator;
    later.barStart +=
        bar * (std::floor((later.quarterNotes - barStart) / bar) - std::floor((quarterNotes - barStart) / bar));
    return later;
}

void MidiBlock::Add(int32_t frame, ByteSpan bytes)
{
    const EventHead head{frame, static_cast<uint32_t>(bytes.size())};
    const size_t start = std::min(m_size, kCapacity); // another process may write there too
    const size_t end = start + sizeof head + bytes.size();
    if (bytes.empty() || end > kCapacity)
        return;
    std::memcpy(&m_bytes[start], &head, sizeof head);
    std::ranges::copy(bytes, &m_bytes[start + sizeof head]);
    m_size = end;
}

std::optional<MidiBlock::Event> MidiBlock::Read(size_t& position) const
{
    const size_t end = std::min(m_size, kCapacity);
    EventHead head;
    if (position + sizeof head >= end)
        return std::nullopt;
    std::memcpy(&head, &m_bytes[position], sizeof head);
    const size_t start = position + sizeof head;
    position = start + head.size;
    if (head.size == 0 || position > end)
        return std::nullopt;
    return Event{head.frame, {&m_bytes[start], head.size}};
}
