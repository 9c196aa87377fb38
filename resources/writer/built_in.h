#pragma once

#include "model/module/module_resource.h"
#include "model/recipe.h"

/// Each file in resources/ defines one, and the build puts the module that comes of it into every program.
struct BuiltIn {
    BuiltIn(ModuleResource id, void (*fill)(Recipe& module));

    static std::vector<const BuiltIn*>& All();

    ModuleResource id;
    void (*fill)(Recipe& module);
};
