/// The kinds of component as the toolbox offers them: by subject, and by what the user types.
#pragma once

#include "catalogue/symbol.h"

#include <string>

using Symbols = std::vector<const CSymbol*>;

struct Shelf {
    const char* title;
    std::vector<Tag> tags; ///< none for the first, which holds what a first patch is made of

    /// The released kinds, by their names.
    Symbols List() const;
};

std::span<const Shelf> GetShelves();

/// Those whose names, subjects or help have all the words. One that is called just so comes first, then the likeliest,
/// and what isn't released last.
Symbols SearchKinds(std::string_view words);
