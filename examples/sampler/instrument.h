#pragma once

#include "../panel/case.h"

/// Fills a card with what opens, keeps and shows an SFZ instrument, and opens a first one. The card's outputs are the
/// samples as "Waves", and the bus "Zones": an array for each opcode that is played, and for the waves' "rate" and
/// "length".
void AddInstrument(const Card& card, const std::string& firstFile);

/// A Bus Extract for these names, whose outputs are in that order. Their list stands to its left.
Ingredient Extract(const LinkEnd& bus, std::span<const char* const> names, Recipe::Place at = {});
