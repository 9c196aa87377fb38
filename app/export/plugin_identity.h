#pragma once

#include "platform/bytes.h"

#include <string>

/// What a host is told of an exported plug-in. It travels in the module block, beside the module file.
struct PluginIdentity {
    static constexpr std::string_view kEntry = "identity";
    static constexpr int kIdLength = 4;

    std::string name, vendor;
    std::string id; ///< by which hosts tell plug-ins apart
    int version = 1;
    bool isInstrument = false;

    /// The first letter is the highest byte; missing ones are blanks.
    int32_t PackedId() const;

    Bytes Save() const;
    /// Throws ArchiveError.
    static PluginIdentity Load(ByteSpan record);
};
