#pragma once

#include "asm/units/stage.h"
#include "model/interface/values.h"
#include "model/once_per_id.h"
#include "model/texts/text_readings.h"

#include <tuple>

/// What an input answers with and no source holds.
struct ArrayMix {
    std::tuple<FloatArray, IntArray, StringArray> sums; ///< of several links
    TextReadings readings;                              ///< of a text that stands for another type
};

/// What an input with several links keeps in order to add streams.
struct StreamMix {
    /// The slot of the data block that takes the sum.
    int offset = 0;

    OncePerId allocation, gathering;
    OncePerId stages[kStageCount];
};
