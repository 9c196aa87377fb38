#pragma once

/// Listings of generated code. It knows what the two assemblers write, and is no general decoder.

#include "platform/bytes.h"

#include <string>

/// The line, with CR LF, of the instruction at a position, which moves on behind it. Where the bytes are unknown the
/// line is empty and the position stays.
std::string DisassembleInstruction(ByteSpan code, int& position);

/// The lines of the first 400 instructions, or up to the first that is unknown.
std::string DisassembleCode(ByteSpan code);

/// The bytes alone, eight to a line.
std::string HexDumpCode(ByteSpan code);

/// All of the code, with offsets and bytes beside the instructions, for a terminal.
std::string ListWithBytes(ByteSpan code);
