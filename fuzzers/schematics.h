#pragma once

#include "model/module/module.h"

#include <functional>
#include <random>

/// Shows root modules: two for every kind, by itself and with all its connectors linked; one for each format of
/// picture; and the examples'.
void ForEachSeedSchematic(const std::function<void(CInstCustom& root)>& visit);

/// Adds a component and a few links, fitting or not. Changing bytes seldom does: records have no length to go by.
void Grow(CInstCustom& root, std::mt19937& random);
