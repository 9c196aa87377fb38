#pragma once

#include "asm/units/stage.h"
#include "asm/units/var.h"
#include "model/interface/values.h"
#include "model/once_per_id.h"

#include <tuple>

/// What an input with several links keeps in order to add them.

struct ArrayMix {
    std::tuple<FloatArray, IntArray, StringArray> sums;
};

struct StreamMix {
    /// The slot of the data block that takes the sum; for a bus, one for each element.
    int offset = 0;
    std::vector<std::pair<std::string, int>> busOffsets;

    OncePerId allocation, gathering;
    OncePerId stages[kStageCount];
    OncePerId lanes[kLaneCount];
    std::tuple<int, int, std::string> lastBusStart{-1, 0, ""}; ///< id, lane and element
};
