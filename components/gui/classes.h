#pragma once

#include "model/factory.h"

/// The components of front panels, and the controls on the schematic.
std::span<const ClassEntry> GetGuiClasses();
