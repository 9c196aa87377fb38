#pragma once

/// Reads machine code by the tables of forms.

#include "asm/forms/form.h"
#include "platform/bytes.h"

struct Instruction {
    const Form* form; ///< of the rows that make these bytes, the one that has the listing
    Operands operands;
};

/// The instruction that the code begins with. Padding is none.
std::optional<Instruction> DecodeInstruction(ByteSpan code);
