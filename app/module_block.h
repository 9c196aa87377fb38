/// The block at the end of a program's file that makes it an instrument. It is read from its last byte backwards:
///
///     the data of all entries, scrambled
///     for each entry: int32 offset from the start of the file, int32 size, the name, int32 length of the name
///     int32 number of entries
///     "KBVL"
#pragma once

#include "platform/bytes.h"

#include <optional>
#include <string>

/// The entry that holds a standalone application's module file.
inline constexpr std::string_view kApplicationEntry = "mod.vle";
/// And a plug-in's.
inline constexpr std::string_view kPluginEntry = "mod.vst";

struct BlockEntry {
    std::string name;
    Bytes data;
};

void AppendModuleBlock(Bytes& program, std::span<const BlockEntry> entries);

/// Nothing when the program ends in no block. Throws ArchiveError, with what is wrong in words for the user, when the
/// block is damaged or lacks the entry.
std::optional<Bytes> ReadModuleBlock(ByteSpan program, std::string_view entryName);
