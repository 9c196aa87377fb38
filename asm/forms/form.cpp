#include "asm/forms/form.h"

#include "asm/code_buffer.h"

#include <algorithm>
#include <cstring>

namespace {

uint8_t EncodeByte(const Field& field, const Operands& operands)
{
    int byte = field.base;
    for (const Field::Term& term : field.terms)
        if (term.operand)
            byte += term.weight * (operands.*term.operand);
    return static_cast<uint8_t>(byte);
}

bool DecodeByte(const Field& field, uint8_t byte, Operands& operands)
{
    constexpr int kLargestOperand = 7;
    int rest = byte - field.base;
    for (const Field::Term& term : field.terms) {
        if (!term.operand || rest < 0)
            break;
        operands.*term.operand = std::min(rest / term.weight, kLargestOperand);
        rest -= term.weight * (operands.*term.operand);
    }
    return rest == 0;
}

} // namespace

bool WritesFirstOperand(std::string_view mnemonic)
{
    constexpr std::string_view kOnlyReading[] = {"cmp", "push", "call", "fld", "dfld", "fild", "fadd"};
    return std::ranges::count(kOnlyReading, mnemonic) == 0;
}

bool Form::Has(Slot slot) const
{
    return std::ranges::find(Tokens(), slot, &Token::slot) != Tokens().end();
}

bool Form::Stores() const
{
    const Slot first = m_tokens[1].slot;
    const bool isVariable = first == Slot::Variable || first == Slot::DoubleVariable || first == Slot::KnownVariable;
    return isVariable && WritesFirstOperand(m_tokens[0].text);
}

std::optional<int> Form::OffsetOf(FieldKind kind) const
{
    int offset = 0;
    for (const Field& field : Fields()) {
        if (field.kind == kind)
            return offset;
        offset += field.Size();
    }
    return std::nullopt;
}

void Form::Encode(const Operands& operands, CodeBuffer& buffer) const
{
    for (const Field& field : Fields()) {
        switch (field.kind) {
        case FieldKind::Byte: buffer.Append({EncodeByte(field, operands)}); break;
        case FieldKind::Immediate8: buffer.Append({static_cast<uint8_t>(operands.immediate)}); break;
        case FieldKind::Immediate32: buffer.AppendInt32(operands.ImmediateOrAddress()); break;
        case FieldKind::Displacement:
        case FieldKind::Jump: buffer.AppendInt32(operands.displacement); break;
        }
    }
}

std::optional<Operands> Form::Decode(std::span<const uint8_t> code) const
{
    if (m_size == 0 || std::ssize(code) < m_size)
        return std::nullopt;

    Operands operands;
    const uint8_t* at = code.data();
    for (const Field& field : Fields()) {
        switch (field.kind) {
        case FieldKind::Byte:
            if (!DecodeByte(field, *at, operands))
                return std::nullopt;
            break;
        case FieldKind::Immediate8: operands.immediate = *at; break;
        case FieldKind::Immediate32: std::memcpy(&operands.immediate, at, sizeof(int32_t)); break;
        case FieldKind::Displacement:
        case FieldKind::Jump: std::memcpy(&operands.displacement, at, sizeof(int32_t)); break;
        }
        at += field.Size();
    }
    return operands;
}
