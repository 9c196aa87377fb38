#pragma once

#include "components/factory.h"
#include "model/file/module_file.h"
#include "model/recipe.h"

#include <gtest/gtest.h>

/// A test with an empty schematic, and the recipe that fills it.
class SchematicTest : public testing::Test {
protected:
    /// What comes of saving the schematic and loading the file.
    std::unique_ptr<CSynth> Reloaded()
    {
        return LoadModuleFile(SaveModuleFile(synth.Root(), {}), synth.Factory()).synth;
    }

    CSynth synth{GetComponentFactory()};
    Recipe root{synth};
};
