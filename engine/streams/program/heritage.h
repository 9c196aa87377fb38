#pragma once

#include "engine/streams/program/data_block.h"

#include <algorithm>

/// What goes on when a data block takes the place of another: the data of every component that has kept its code and
/// its slots.
class Heritage {
public:
    using Slots = std::span<const DataLayout::Slot>;

    Heritage(Slots before, Slots now);

    bool Includes(const CInst& component) const { return std::ranges::binary_search(m_heirs, &component); }
    /// With the engine lock held.
    void HandOver(const DataBlock& before, DataBlock& now) const;

private:
    struct Stretch {
        int32_t from, to, size;
    };

    void JoinStretches();

    std::vector<const CInst*> m_heirs; ///< in the order of their addresses
    std::vector<Stretch> m_stretches;
};
