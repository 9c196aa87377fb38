#pragma once

/// Machine code as a mnemonic and operands. Both are read from the listings in the tables of forms, so the back end has
/// no list of encodings of its own.

#include "platform/bytes.h"

#include <array>

namespace backend {

enum Register : int8_t { kEax, kEcx, kEdx, kEbx, kEsp, kEbp, kEsi, kEdi, kRegisterCount, kNoRegister = -1 };

struct Operand {
    enum class Kind : uint8_t { None, Xmm, Register, X87, Immediate, Memory, Jump };

    Kind kind = Kind::None;
    Register base = kNoRegister; ///< the register, or that of an address
    Register index = kNoRegister;
    uint8_t indexShift = 0;
    uint8_t bytes = 0; ///< as the listing has it, which calls a vector a dword; 0 where it is silent
    /// The number of an SSE or x87 register, an immediate, a displacement, or the statement that a jump leads to.
    int32_t number = 0;

    bool Is(Kind other) const { return kind == other; }
    bool Is(Register other) const { return kind == Kind::Register && base == other; }
};

struct Statement {
    std::string_view mnemonic;
    Operand first, second, third;
    int32_t position; ///< in bytes
};

/// Of a function that the loader has taken. Padding is left out.
std::vector<Statement> ReadStatements(ByteSpan function);

} // namespace backend
