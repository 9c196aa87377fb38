#pragma once

/// The words of all code languages as Spirit parsers. Unlike Spirit's own, they don't depend on the locale.

#include <boost/spirit/include/classic_core.hpp>

#include <string_view>

namespace lexical {

namespace spirit = boost::spirit::classic;

inline auto Digit()
{
    return spirit::range_p('0', '9');
}

inline auto Letter()
{
    return spirit::range_p('a', 'z') | spirit::range_p('A', 'Z');
}

inline auto LetterOrDigit()
{
    return Letter() | Digit();
}

/// What may follow the first letter of a name.
inline auto NameCharacter()
{
    return LetterOrDigit() | '_';
}

/// Also what is pasted unseen: a non-breaking space, in either encoding, one of no width, and a byte order mark.
inline auto WhiteSpace()
{
    return spirit::ch_p(' ') | spirit::range_p('\t', '\r') | '\xA0' | "\u00A0" | "\u200B" | "\uFEFF";
}

inline auto Comment()
{
    using spirit::anychar_p;
    return ("//" >> *(anychar_p - spirit::eol_p)) | ("/*" >> *(anychar_p - "*/") >> "*/");
}

/// What may stand between two tokens.
inline auto skip_grammar()
{
    return WhiteSpace() | Comment();
}

inline auto Integer()
{
    return !(spirit::ch_p('+') | '-') >> +Digit();
}

/// Only recognises the number: Spirit's own conversion doesn't always round correctly.
inline auto Real()
{
    const auto sign = spirit::ch_p('+') | '-';
    const auto mantissa = (+Digit() >> !('.' >> *Digit())) | ('.' >> +Digit());
    return !sign >> mantissa >> !((spirit::ch_p('e') | 'E') >> !sign >> +Digit());
}

/// How much of the text fits the parser, from its beginning.
template <class Parser>
size_t LengthOf(const Parser& parser, std::string_view text)
{
    const auto result = spirit::parse(text.data(), text.data() + text.size(), parser);
    return result.hit ? result.length : 0;
}

} // namespace lexical
