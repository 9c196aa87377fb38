#pragma once

#include "asm/units/stage.h"
#include "asm/units/var.h"
#include "model/once_per_id.h"

/// What an output reads that nothing is routed to: in the head of every data block, where nothing is ever written.
inline constexpr int kSilenceOffset = 4096;

/// The guards of one way that streams take through a component.
struct StreamPasses {
    OncePerId gather;
    OncePerId stages[kStageCount];
    OncePerId lanes[kLaneCount];
};
