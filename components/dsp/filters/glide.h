#pragma once

#include "engine/streams/stream_component.h"

/// Follows its input in straight lines of a given number of samples. It looks at the input once in a block, so it
/// lands exactly only when that number is a multiple of the block's length.
struct CInstGlide : CInstDynBase2 {
    static constexpr int kBlock = 128;

    explicit CInstGlide(const Placement& placement);
};
