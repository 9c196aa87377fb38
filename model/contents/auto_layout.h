#pragma once

#include "model/inst.h"

/// Moves these components of one module to where a tidy person would put them, below all its others: the signal runs
/// from left to right, links run level where they can, nothing overlaps, and ports keep their order. Where the grid has
/// no room for that, they stay where they are.
void LayOut(const InstList& insts);
