#include "engine/streams/program/heritage.h"

#include <algorithm>

namespace {

using Slot = DataLayout::Slot;
using Shape = DataLayout::Shape;

/// Each component's in a row.
std::vector<Slot> ByOwner(Heritage::Slots slots)
{
    std::vector<Slot> sorted;
    std::ranges::copy_if(slots, std::back_inserter(sorted),
                         [](const Slot& slot) { return slot.shape != Shape::Given; });
    std::ranges::stable_sort(sorted, {}, &Slot::owner);
    return sorted;
}

bool MeansTheSame(const Slot& one, const Slot& other)
{
    return one.size == other.size && one.shape == other.shape && one.code == other.code;
}

} // namespace

Heritage::Heritage(Slots before, Slots now)
{
    const std::vector<Slot> allEarlier = ByOwner(before), all = ByOwner(now);
    for (auto next = all.begin(); next != all.end();) {
        const CInst* owner = next->owner;
        const auto earlier = std::ranges::equal_range(allEarlier, owner, {}, &Slot::owner),
                   slots = std::ranges::equal_range(all, owner, {}, &Slot::owner);
        next = slots.end();
        if (!std::ranges::equal(earlier, slots, MeansTheSame))
            continue;
        m_heirs.push_back(owner);
        for (size_t i = 0; i < slots.size(); ++i) {
            const int32_t addresses = slots[i].shape == Shape::Frame ? kVectorBytes : 0; // of the block's own lanes
            m_stretches.push_back(
                {earlier[i].offset + addresses, slots[i].offset + addresses, slots[i].size - addresses});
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
