#pragma once

#include "model/factory.h"

/// The code component.
std::span<const ClassEntry> GetCodeClasses();
