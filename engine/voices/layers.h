#pragma once

#include "model/interface/values.h"

#include <span>

/// The numbers of the layers that a note falls into. A layer is a range of keys and of velocities.
///
/// The bounds are the lowest keys, the highest keys, the lowest velocities and the highest, with an entry for each
/// layer. Where an array is too short, it doesn't restrict.
std::vector<int> MatchLayers(std::span<const IntArray, 4> bounds, float key, float velocity);
