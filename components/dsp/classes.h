#pragma once

#include "model/factory.h"

/// The stream and wave components.
std::span<const ClassEntry> GetDspClasses();
