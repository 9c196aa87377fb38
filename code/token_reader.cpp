#include "code/token_reader.h"

#include "asm/reading/lexical.h"

#include <algorithm>

using lexical::LengthOf;

TokenReader::TokenReader(std::string_view text, Comments comments) : m_text(text), m_comments(comments)
{
    MoveTo(0);
}

void TokenReader::MoveTo(int position)
{
    m_position = m_text.size() - WithoutBlanks(m_text.substr(position), m_comments).size();
}

std::optional<std::string_view> TokenReader::FindNext(std::span<const std::string_view> symbols) const
{
    const auto found = std::ranges::find_if(symbols, [this](std::string_view symbol) { return Sees(symbol); });
    return found == symbols.end() ? std::nullopt : std::optional(*found);
}

std::string_view TokenReader::PeekWord() const
{
    return Rest().substr(0, LengthOf(*lexical::NameCharacter(), Rest()));
}

bool TokenReader::SeesLetter() const
{
    return LengthOf(lexical::Letter(), Rest()) > 0;
}

bool TokenReader::SeesBehind(std::string_view token, std::string_view symbol) const
{
    return WithoutBlanks(Rest().substr(token.size()), m_comments).starts_with(symbol);
}

bool TokenReader::IsLineOver() const
{
    return IsAtEnd() || m_text.substr(m_end, m_position - m_end).find_first_of("\r\n") != m_text.npos;
}

std::string TokenReader::Quote() const
{
    const std::string_view word = PeekWord();
    return IsAtEnd() ? "the end of the text" : word.empty() ? InQuotes(Rest(), 1) : InQuotes(word);
}

bool TokenReader::Take(std::string_view symbol, Colour colour)
{
    return Sees(symbol) && !TakeFirst(symbol.size(), colour).empty();
}

std::string_view TokenReader::TakeFirst(size_t length, Colour colour)
{
    if (length == 0)
        return {};
    const int begin = m_position;
    m_end = begin + length;
    if (colour && !m_remarks.stop)
        m_remarks.colours.push_back({begin, m_end, *colour});
    MoveTo(m_end);
    return Since(begin);
}

std::string_view TokenReader::TakeReal()
{
    return TakeFirst(LengthOf(lexical::Real(), Rest()), CodeColour::DarkOlive);
}

std::string_view TokenReader::TakeInteger(Colour colour)
{
    return TakeFirst(LengthOf(lexical::Integer(), Rest()), colour);
}

// Remarks

void TokenReader::FailAt(int position, std::string reason)
{
    Reject(position, std::move(reason));
    throw Misfit();
}

void TokenReader::Expect(std::string_view symbol, Colour colour)
{
    if (Take(symbol, colour))
        return;
    const std::string lack = InQuotes(symbol) + " is missing ";
    if (IsLineOver())
        FailAt(m_end, lack + "at the end of this line");
    if (Sees(",") && LengthOf(lexical::Digit() >> ',' >> lexical::Digit(), m_text.substr(m_end - 1)) > 0)
        Fail("a fraction is written with a point, as in 1.5");
    Fail(lack + "before " + Quote());
}

void TokenReader::Reject(int position, std::string reason)
{
    if (m_remarks.stop)
        return;
    const std::string_view rest = m_text.substr(position, 2);
    if (rest == "/*" && m_comments == Comments::Skipped)
        reason = "this comment is never closed by \"*/\"";
    if ((rest == "/*" || rest == "//") && m_comments == Comments::NotAllowed)
        reason = "this language has no comments";
    m_remarks.stop = TextStop::At(m_text, position, std::move(reason));
}

void TokenReader::Doubt(int position, std::string reason)
{
    if (!m_remarks.doubt)
        m_remarks.doubt = TextStop::At(m_text, position, std::move(reason));
}
