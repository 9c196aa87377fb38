#pragma once

#include "asm/reading/grammar.h"

/// For a text that a person wrote: the first statement that is understood, and can hardly do what it is meant to.
std::optional<TextStop> FindDoubt(std::string_view text, const Reading& reading);
