/// How the components of a module lie to each other, for an editor that scrolls, steps through them and pushes them
/// aside. All is in grid squares.
#pragma once

#include "model/inst.h"

/// The right and the bottom edge of all that is in the module.
Point GetExtent(const CInstCustom& module);

enum class Among { All, EditBoxes };

/// In reading order: column by column from the left, each from the top.
InstList SortByPosition(const CInstCustom& module, Among among);

/// The neighbours in that order, which wraps. For null the first of all; null for one that isn't in the order.
CInst* GetNextByPosition(const CInstCustom& module, const CInst* inst, Among among);
CInst* GetPrevByPosition(const CInstCustom& module, const CInst* inst, Among among);

/// Those that the component would run into if it grew by the distance; the nearest first.
InstList CollectRightNeighbours(const CInst& inst, int distance);
InstList CollectBelowNeighbours(const CInst& inst, int distance);
