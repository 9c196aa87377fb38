#pragma once

#include <optional>
#include <string>

class CCode;

/// Says what is wrong with a unit that came from a file without its text; nothing if it may run.
///
/// Each stage must hold only instructions of the assembler language, neither `call` nor `ret`; jump only to its own
/// instructions; leave the stack as it found it; and have its references exactly on the fields that they are meant for,
/// so that patching can't turn it into anything else.
/// This is no sandbox: the language itself can address any memory through a register.
std::optional<std::string> CheckStoredCode(const CCode& code);
