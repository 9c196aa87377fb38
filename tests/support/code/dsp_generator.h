#pragma once

#include <string>

/// A well-formed text of the DSP code language, the same for the same seed. It leans towards what a one-pass compiler
/// gets wrong: names like its own, nested indexes, stores from array to array, long sums and deep brackets.
std::string RandomDspProgram(unsigned seed);
