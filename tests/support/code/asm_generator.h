#pragma once

#include <string>

/// A text of the assembler language with two inputs and an output, the same for the same seed. It is safe to run, and
/// leans towards what the back end could get wrong: lanes that cross, jumps within jumps, stores next to loads.
std::string RandomAssemblerText(unsigned seed);
