#pragma once

#include "model/factory.h"

/// The components for values, flow, arrays and parsers.
std::span<const ClassEntry> GetDataClasses();
