#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

namespace backend {

/// The numbers from `first` to `last`: the values that something can have, or the addresses that it can touch.
struct Extent {
    int64_t first, last;

    bool Overlaps(Extent other) const { return first <= other.last && other.first <= last; }
    bool Holds(Extent other) const { return first <= other.first && other.last <= last; }
    bool OverlapsAny(std::span<const Extent> others) const
    {
        return std::ranges::any_of(others, [this](Extent other) { return Overlaps(other); });
    }
    bool operator==(const Extent&) const = default;
};

inline constexpr Extent kAnyInt{INT32_MIN, INT32_MAX};

/// Waves, input buffers and the like, to which a cell of their component leads the code. They are taken to lie apart
/// from all that code writes by naming its address, and here that is how they lie.
inline constexpr Extent kPointedTo{int64_t{1} << 40, int64_t{1} << 41};

inline constexpr Extent kAnywhere{kAnyInt.first, kPointedTo.last};

// Arithmetic as the processor does it. What may have wrapped can be anything.

inline Extent IfInt(Extent extent)
{
    return kAnyInt.Holds(extent) ? extent : kAnywhere;
}

inline Extent operator+(Extent a, Extent b)
{
    return a == kPointedTo || b == kPointedTo ? kPointedTo : IfInt({a.first + b.first, a.last + b.last});
}

inline Extent operator<<(Extent extent, int bits)
{
    return kAnyInt.Holds(extent) && bits < 32 ? IfInt({extent.first << bits, extent.last << bits}) : kAnywhere;
}

/// Of anything that is masked with it.
inline Extent MaskedBy(Extent mask)
{
    return mask.first >= 0 ? IfInt({0, mask.last}) : kAnywhere;
}

} // namespace backend
