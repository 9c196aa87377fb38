#pragma once

/// Checks of a unit, by its machine code.

#include "asm/units/stage.h"
#include "platform/bytes.h"

#include <array>
#include <optional>
#include <string>

class CCode;
class CVar;

/// What a check found, in words that go on from "The code has ".
struct CodeFault {
    std::string what;
    int stage = -1; ///< none, for a fault of the whole
    int32_t offset = 0;

    /// For a unit without its text.
    std::string Describe() const;
};

/// An element may lie behind its variable: `dfstp x[7];` writes 20 bytes behind a float. So a data block ends with
/// this much to spare.
inline constexpr int kSpareBlockBytes = 32;

/// For a unit that came from a file without its text.
///
/// Each stage must hold only instructions of the assembler language, neither `call` nor `ret`; jump only to its own
/// instructions; leave the stack as it found it; and have its references exactly on the fields that they are meant for,
/// so that patching can't turn it into anything else.
/// This is no sandbox: the language itself can address any memory through a register.
std::optional<CodeFault> CheckStoredCode(const CCode& code);

/// For a unit that a user wrote: only that it can leave the stack as it found it, which one typo between a `push` and
/// its `pop` would spoil. A stage that calls or returns is its author's business.
std::optional<CodeFault> CheckStack(const CCode& code);
/// Stricter, and only worth a warning: that each stage does so by itself, whichever of its jumps are taken.
std::optional<CodeFault> DoubtStack(const CCode& code);

/// Whether any instruction writes to the variable by its name.
bool StoresInto(const CCode& unit, const CVar& var);

/// Machine code around a stage that a user wrote. It puts back the registers that other components need, and drops what
/// the stage leaves on the x87 stack. For a stage that does neither it is empty.
struct StageGuard {
    Bytes before, after;
};
using StageGuards = std::array<StageGuard, kStageCount>;

StageGuards GuardStages(const CCode& unit);
