#pragma once

#include "asm/stage.h"
#include "asm/var.h"
#include "model/once_per_id.h"

/// The guards of one way that streams take through a component.
struct StreamPasses {
    OncePerId gather;
    OncePerId stages[kStageCount];
    OncePerId lanes[kLaneCount];
};
