#pragma once

#include "platform/bytes.h"

#include <string>

/// Zip archives in memory. Both throw ArchiveError.

/// An archive of one deflated entry. It carries no date, so the same content gives the same bytes.
Bytes ZipOneEntry(const std::string& name, ByteSpan content);

/// The content of the first entry, whatever its name; refused when it is damaged or longer than the limit.
Bytes UnzipFirstEntry(ByteSpan zip, size_t limit);
