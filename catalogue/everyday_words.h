#pragma once

#include "catalogue/kind.h"

#include <initializer_list>
#include <span>
#include <string_view>

/// What musicians and programmers call a thing, where the catalogue calls it otherwise.
struct EverydayWords {
    std::string_view words;            ///< in lower case; each of them means the same
    std::initializer_list<Kind> kinds; ///< that do it, the likeliest first
    std::string_view remark = {};      ///< where a module or a page has it
};

std::span<const EverydayWords> GetEverydayWords();
