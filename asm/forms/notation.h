#pragma once

/// Reads the notation of asm/forms/form.h at compile time; for the files that hold tables of forms.
/// Every `throw` here is a compile error at the faulty row.

#include "asm/forms/form.h"

#include <algorithm>

namespace form_notation {

/// Cuts the first `length` characters off a text.
constexpr std::string_view Take(std::string_view& text, size_t length)
{
    const std::string_view taken = text.substr(0, length);
    text.remove_prefix(taken.size());
    return taken;
}

/// Cuts off what stands before a delimiter, and drops the delimiter.
constexpr std::string_view TakeUntil(std::string_view& text, char delimiter)
{
    const std::string_view taken = Take(text, text.find(delimiter));
    Take(text, 1);
    return taken;
}

constexpr Token TakeToken(std::string_view& text)
{
    Take(text, text.find_first_not_of(' '));
    const char first = text.front();
    if (first >= 'a' && first <= 'z')
        return {Slot::Literal, Take(text, text.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789"))};

    const std::string_view character = Take(text, 1);
    if (first >= 'A' && first <= 'Z')
        return {static_cast<Slot>(first), character};
    if (first == '\'')
        return {Slot::Literal, TakeUntil(text, '\'')};
    if (first == '{')
        return {Slot::OneOf, TakeUntil(text, '}')};
    return {Slot::Literal, character};
}

constexpr int Number(std::string_view digits, size_t radix)
{
    size_t value = 0;
    for (const char digit : digits) {
        const size_t worth = std::string_view("0123456789ABCDEF").find(digit);
        if (worth >= radix)
            throw "not a digit";
        value = value * radix + worth;
    }
    return static_cast<int>(value);
}

constexpr Field::Term ReadTerm(std::string_view text)
{
    const int weight = text.size() == 1 ? 1 : Number(Take(text, text.size() - 1), 10);
    switch (text.front()) {
    case 'x': return {weight, &Operands::x};
    case 'y': return {weight, &Operands::y};
    case 'k': return {weight, &Operands::digit};
    case 's': return {weight, &Operands::scaleShift};
    }
    throw "not an operand that fits into a byte";
}

constexpr Field ReadField(std::string_view text)
{
    if (text == "ib")
        return {FieldKind::Immediate8};
    if (text == "id")
        return {FieldKind::Immediate32};
    if (text == "disp")
        return {FieldKind::Displacement};
    if (text == "rel")
        return {FieldKind::Jump};

    const std::string_view base = TakeUntil(text, '+');
    if (base.size() != 2)
        throw "a byte has two digits";
    Field field{FieldKind::Byte, static_cast<uint8_t>(Number(base, 16))};
    for (size_t count = 0; !text.empty(); ++count)
        field.terms.at(count) = ReadTerm(TakeUntil(text, '+'));
    return field;
}

} // namespace form_notation

consteval Form::Form(std::string_view statement, Role role, int connectorType, std::string_view colours)
    : m_statement(statement), m_colours(colours), m_connectorType(connectorType), m_role(role)
{
    while (!statement.empty())
        m_tokens.at(m_tokenCount++) = form_notation::TakeToken(statement);
    if (!colours.empty() && colours.size() != m_tokenCount)
        throw "each token has one colour";
}

consteval Form::Form(std::string_view statement, std::string_view code, std::string_view listing,
                     std::string_view colours)
    : Form(statement, Role::Instruction, 0, colours)
{
    m_listing = listing;
    m_wraps = code.starts_with("wrap ");
    if (m_wraps)
        form_notation::TakeUntil(code, ' ');
    while (!code.empty()) {
        const Field field = form_notation::ReadField(form_notation::TakeUntil(code, ' '));
        m_fields.at(m_fieldCount++) = field;
        m_size += field.Size();
    }
}
