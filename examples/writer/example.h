#pragma once

#include "model/file/module_header.h"
#include "model/recipe.h"

#include <source_location>

/// Each file in examples/ defines one, and the build writes NAME.cpp to examples/NAME.vlm in the build folder.
struct Example {
    Example(ModuleHeader header, void (*fill)(Recipe& root), std::source_location = std::source_location::current());

    static std::vector<const Example*>& All();

    std::string name;
    ModuleHeader header;
    void (*fill)(Recipe& root);
};
