#pragma once

#include "model/inst.h"

/// The short name of a connector: its pin's label, or on a module its port's. Most have none.
std::string LabelOf(const CInstInput& input);
std::string LabelOf(const CInstOutput& output);
