#include "engine/streams/program/heritage.h"

#include <algorithm>
#include <unordered_map>

namespace {

using Slot = DataLayout::Slot;
using Shape = DataLayout::Shape;

std::unordered_map<const CInst*, std::vector<Slot>> ByOwner(Heritage::Slots slots)
{
    std::unordered_map<const CInst*, std::vector<Slot>> sorted;
    for (const Slot& slot : slots)
        if (slot.shape != Shape::Given)
            sorted[slot.owner].push_back(slot);
    return sorted;
}

bool MeansTheSame(const Slot& one, const Slot& other)
{
    return one.size == other.size && one.shape == other.shape && one.code == other.code;
}

} // namespace

Heritage::Heritage(Slots before, Slots now)
{
    const auto earlier = ByOwner(before);
    for (const auto& [owner, slots] : ByOwner(now)) {
        const auto found = earlier.find(owner);
        if (found == earlier.end() || !std::ranges::equal(found->second, slots, MeansTheSame))
            continue;
        m_heirs.insert(owner);
        for (size_t i = 0; i < slots.size(); ++i) {
            const int32_t addresses = slots[i].shape == Shape::Frame ? kVectorBytes : 0; // of the block's own lanes
            m_stretches.push_back(
                {found->second[i].offset + addresses, slots[i].offset + addresses, slots[i].size - addresses});
        }
    }
    JoinStretches();
}

/// A thousand small copies would take many times as long as one, and the sound waits for them.
void Heritage::JoinStretches()
{
    std::ranges::sort(m_stretches, {}, &Stretch::to);
    std::vector<Stretch> joined;
    for (const Stretch& next : m_stretches) {
        const bool follows = !joined.empty() && joined.back().to + joined.back().size == next.to &&
                             joined.back().from + joined.back().size == next.from;
        if (follows)
            joined.back().size += next.size;
        else
            joined.push_back(next);
    }
    m_stretches = std::move(joined);
}

void Heritage::HandOver(const DataBlock& before, DataBlock& now) const
{
    std::memcpy(now.Data() + kGateOffset, before.Data() + kGateOffset, DataLayout::kFirstOffset - kGateOffset);
    for (const auto [from, to, size] : m_stretches)
        std::memcpy(now.Data() + to, before.Data() + from, size);
}
