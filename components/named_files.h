#pragma once

#include "platform/bytes.h"

#include <optional>
#include <string>

/// The files that a schematic's texts name. A component may try any path, and learns by the answer whether that leads
/// anywhere.

class CInstInput;

/// The path at an input. A relative one starts at the schematic's folder.
std::string PullPath(CInstInput& input);

std::optional<std::string> TryToRead(const std::string& path);

/// Where a file can be opened and not be written, the disk is full, and the user is told.
bool TryToWrite(const std::string& path, ByteSpan bytes);
