#pragma once

#include "platform/drawing/geometry.h"

#include <cstdint>
#include <string>

class ArchiveReader;
class ArchiveWriter;

/// How a module file begins: what a player must know before it loads the rest.
struct ModuleHeader {
    std::string title;
    Size panelSize{}; ///< in pixels at 100 %; 0 leaves it to the player
    bool fullScreen = false;
    /// Written for a player: without the modules that are left out of exports, and without the texts of its code.
    bool exported = false;
    uint16_t programs = 0;
    uint16_t parameters = 0; ///< those that a host can automate

    // Set by SaveModuleFile.
    int version = 0;
    int components = 0;

    void Save(ArchiveWriter& archive) const;
    /// Throws ArchiveError when it is no header, or that of a later version.
    static ModuleHeader Load(ArchiveReader& archive);
};
