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

bool Form::Has(Slot slot) const
{
    return std::ranges::find(Tokens(), slot, &Token::slot) != Tokens().end();
}

/// Such a variable comes first, and only loads on to the x87 stack have theirs there too: fld, fild and dfld.
bool Form::Stores() const
{
    const Token &mnemonic = m_tokens[0], &operand = m_tokens[1];
    const bool isVariable =
        operand.slot == Slot::Variable || operand.slot == Slot::DoubleVariable || operand.slot == Slot::KnownVariable;
    return isVariable && !mnemonic.text.ends_with("ld");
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
