#pragma once

#include "catalogue/kind.h"

#include <span>

/// Every kind with a component that a test may wire at random: it neither waits nor reaches outside its schematic.
std::span<const Kind> HarmlessKinds();
