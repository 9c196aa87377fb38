#pragma once

#include "catalogue/kind.h"
#include "catalogue/symbol_layout.h"

/// Adds what a kind has beyond a standard body: shapes of its own, and pins in unusual places. Most kinds have none.
void AddArtwork(Kind kind, SymbolLayout& layout);
