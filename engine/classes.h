#pragma once

#include "model/factory.h"

/// The devices, voices and the other components that belong to the engine itself.
std::span<const ClassEntry> GetEngineClasses();
