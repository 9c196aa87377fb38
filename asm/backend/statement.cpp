#include "asm/backend/statement.h"

#include "asm/forms/decoder.h"
#include "asm/forms/notation.h"

#include <unordered_map>

namespace backend {

namespace {

using enum Operand::Kind;
using form_notation::TakeUntil;

/// An operand of a listing. Its number is still the capital that stands for it there.
Operand ReadPattern(std::string_view text)
{
    const auto registerNamed = [](std::string_view name) {
        const size_t found = std::string_view("eax ecx edx ebx esp ebp esi edi").find(name);
        return static_cast<backend::Register>(found / 4);
    };
    if (text.empty())
        return {};
    if (text.size() == 1)
        return {.kind = text == "O" ? Jump : Immediate, .number = text[0]};
    if (text.starts_with("st("))
        return {.kind = X87, .number = 'K'};
    if (!text.ends_with(']'))
        return text.starts_with("xmm") ? Operand{.kind = Xmm, .number = text.back()}
                                       : Operand{.kind = Operand::Kind::Register, .base = registerNamed(text)};

    Operand memory{Memory};
    const std::string_view size = TakeUntil(text, '[');
    memory.bytes = size.starts_with("word") ? 2 : size.starts_with("dword") ? 4 : size.starts_with("qword") ? 8 : 0;
    for (text.remove_suffix(1); !text.empty();) {
        const std::string_view term = TakeUntil(text, '+');
        if (term.size() == 1)
            memory.number = term[0];
        else
            (memory.base == kNoRegister ? memory.base : memory.index) = registerNamed(term.substr(0, 3));
    }
    return memory;
}

std::unordered_map<const Form*, Statement> ReadPatterns()
{
    std::unordered_map<const Form*, Statement> patterns;
    for (const std::span<const Form> table : {AssemblerForms(), EngineForms(), OtherForms()}) {
        for (const Form& form : table) {
            std::string_view listing = form.Listing().substr(0, form.Listing().find(';'));
            Statement& pattern = patterns[&form];
            pattern.mnemonic = TakeUntil(listing, ' ');
            for (Operand* operand : {&pattern.first, &pattern.second, &pattern.third})
                *operand = ReadPattern(TakeUntil(listing, ','));
        }
    }
    return patterns;
}

void FillIn(Operand& operand, const Operands& values)
{
    operand.indexShift = values.scaleShift;
    switch (operand.number) {
    case 'X': operand.number = values.x; break;
    case 'Y': operand.number = values.y; break;
    case 'K': operand.number = values.digit; break;
    case 'I': operand.number = values.immediate; break;
    case 'B': operand.number = static_cast<int8_t>(values.immediate); break;
    case 'O': operand.number = values.displacement; break;
    }
}

} // namespace

std::vector<Statement> ReadStatements(ByteSpan function)
{
    static const auto patterns = ReadPatterns();

    std::vector<Statement> statements;
    for (int32_t position = 0; position < std::ssize(function);) {
        if (function[position] == kNop) {
            ++position;
            continue;
        }
        const Instruction instruction = DecodeInstruction(function.subspan(position)).value();
        Statement& statement = statements.emplace_back(patterns.at(instruction.form));
        statement.position = position;
        position += instruction.form->Size();
        for (Operand* operand : {&statement.first, &statement.second, &statement.third})
            FillIn(*operand, instruction.operands);
        if (statement.first.Is(Jump))
            statement.first.number += position;
    }

    for (Statement& statement : statements)
        if (Operand& jump = statement.first; jump.Is(Jump))
            jump.number =
                std::ranges::lower_bound(statements, jump.number, {}, &Statement::position) - statements.begin();
    return statements;
}

} // namespace backend
