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

/// Those whose names, subjects or help have the words, or that do what the words mean. For a phrase, only those that
/// match it about as well as the best. One that is called just so comes first, then the likeliest, then what isn't
/// released, and what is superseded last.
Symbols SearchKinds(std::string_view query);

/// Where else the user finds what the query means; empty for most. `first` is the first component that it found.
std::string_view FindRemark(std::string_view query, const CSymbol& first);
