#pragma once

#include "model/module/module.h"

#include <functional>
#include <random>

/// Shows the root modules of the examples, and two for every kind: by itself, and with all its connectors linked.
void ForEachSeedSchematic(const std::function<void(CInstCustom& root)>& visit);

/// Adds a component and a few links, fitting or not. Changing bytes seldom does: records have no length to go by.
void Grow(CInstCustom& root, std::mt19937& random);
