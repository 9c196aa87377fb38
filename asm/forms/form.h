#pragma once

/// A form is one row of an assembler's table: how a statement is written, and what it becomes.
///
///     {"addps X,V;",  "0F 58 85+8x disp",  "addps xmmX,dword ptr [ebp+O]"}
///
/// The first column is the statement. Capitals are operands (see Slot); words and punctuation stand for themselves,
/// and blanks may come between any two of them. 'Quoted text' is one piece, and {a|b} is either word.
/// The second is the machine code: bytes, with small operands added in, and wider fields (see FieldKind).
/// A leading "wrap" is no byte: it marks an address that is a sum which may pass 32 bits (see asm/running/loader.h).
/// The third is its line in a listing: capitals as before, and B for an immediate shown as a signed byte.
///
/// The fourth has a letter for each token's colour, where no reader of the language works it out: Magenta, Blue,
/// Yellow, White, Green, g for a green name that need not be known, and a dash for none.
///
/// asm/forms/notation.h reads the columns while the program is compiled, so a misspelt row doesn't build.

#include "asm/tables/shared_tables.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

class CodeBuffer;

/// What may stand at one place of a statement.
enum class Slot : char {
    Literal,
    OneOf,

    FirstXmm = 'X',
    SecondXmm = 'Y',
    Register = 'R',  ///< eax, ebx, ecx, edx, ebp or edi
    Digit = 'K',     ///< 0 to 7: an element of a variable, or a place on the x87 stack
    Predicate = 'P', ///< 0 to 7
    Integer = 'I',
    Address = 'A', ///< an integer, or the name of a shared table
    Mask = 'H',    ///< the same, or hexadecimal
    Offset = 'O',  ///< an integer that is a displacement
    Count = 'C',   ///< the length of an array
    FirstReal = 'F',
    SecondReal = 'G',

    Variable = 'V',       ///< a name that is new becomes a float
    DoubleVariable = 'D', ///< a name that is new becomes a double
    KnownVariable = 'W',  ///< a name that is new becomes nothing
    Name = 'N',           ///< a name being declared
    JumpTarget = 'L',
    Label = 'M',

    // Only in the engine's dialect.
    EngineName = 'E',
    EngineTable = 'T',
    Lane = 'Q', ///< 0 to 3
    UnsignedOffset = 'U',
    Scale = 'S',
};

/// The values of one statement's operands.
struct Operands {
    int x = 0;
    int y = 0;
    int digit = 0;
    int scaleShift = 0;
    int32_t immediate = 0;
    int32_t displacement = 0;
    SharedTable table = SharedTable::None; ///< named in place of the immediate
    float firstReal = 0;
    float secondReal = 0;
    std::string_view name;

    int32_t ImmediateOrAddress() const { return table == SharedTable::None ? immediate : TableAddress(table); }
};

struct Token {
    Slot slot = Slot::Literal;
    std::string_view text;
};

enum class FieldKind : uint8_t {
    Byte,         ///< "C0+8x+y": a constant plus multiples of x, y, k (the digit) and s (the scale's shift)
    Immediate8,   ///< "ib"
    Immediate32,  ///< "id"
    Displacement, ///< "disp": 32 bits, from a base register
    Jump,         ///< "rel": 32 bits, from the end of the instruction
};

/// One piece of an instruction's machine code.
struct Field {
    struct Term {
        int weight = 0;
        int Operands::*operand = nullptr;
    };

    FieldKind kind = FieldKind::Byte;
    uint8_t base = 0;
    std::array<Term, 2> terms{};

    constexpr int Size() const { return kind == FieldKind::Byte || kind == FieldKind::Immediate8 ? 1 : 4; }
};

/// What a statement does.
enum class Role : uint8_t {
    Instruction,
    Float,
    Int,
    ZeroArray,
    FilledArray,
    RandomArray,
    Input,
    Output,
    Label,
    Stage,
    Refused, ///< ends the text, where a later row would misread it
};

class Form {
public:
    consteval Form(std::string_view statement, std::string_view code, std::string_view listing = {},
                   std::string_view colours = {});
    consteval Form(std::string_view statement, Role role, int connectorType = 0, std::string_view colours = {});

    std::string_view Statement() const { return m_statement; }
    std::span<const Token> Tokens() const { return {m_tokens.data(), m_tokenCount}; }
    bool Has(Slot slot) const;
    /// It names a variable, and stores into it.
    bool Stores() const;
    Role GetRole() const { return m_role; }
    int ConnectorType() const { return m_connectorType; }
    /// Empty for padding, and where another row words the same bytes.
    std::string_view Listing() const { return m_listing; }

    std::string_view Colours() const { return m_colours; }

    int Size() const { return m_size; }
    bool Wraps() const { return m_wraps; }
    /// Where a field begins within the instruction.
    std::optional<int> OffsetOf(FieldKind kind) const;

    /// Appends exactly Size() bytes.
    void Encode(const Operands& operands, CodeBuffer& buffer) const;
    /// The operands, if the code begins with an instruction of this form.
    std::optional<Operands> Decode(std::span<const uint8_t> code) const;

private:
    std::span<const Field> Fields() const { return {m_fields.data(), m_fieldCount}; }

    std::string_view m_statement;
    std::string_view m_listing;
    std::string_view m_colours;
    std::array<Token, 15> m_tokens{};
    std::array<Field, 6> m_fields{};
    size_t m_tokenCount = 0;
    size_t m_fieldCount = 0;
    int m_size = 0;
    int m_connectorType = 0;
    Role m_role = Role::Instruction;
    bool m_wraps = false;
};

/// Whether an instruction changes its first operand, and doesn't only read it.
bool WritesFirstOperand(std::string_view mnemonic);

inline constexpr uint8_t kNop = 0x90;

/// The tables. Rows are tried from the top; the first that fits a whole statement is taken.
std::span<const Form> AssemblerForms();
std::span<const Form> EngineForms();
std::span<const Form> OtherForms();
