#pragma once

/// The words of all code languages as Spirit parsers. Unlike Spirit's own, they don't depend on the locale.

#include <boost/spirit/include/classic_core.hpp>
#include <boost/spirit/include/classic_functor_parser.hpp>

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

constexpr bool IsBlank(char character)
{
    return character == ' ' || (character >= '\t' && character <= '\r');
}

/// Written out, because the colours of a text are found anew at each key, and most of that time is spent here.
struct Blank {
    using result_t = spirit::nil_t;

    template <class Scanner>
    std::ptrdiff_t operator()(const Scanner& scanner, result_t&) const
    {
        if (scanner.at_end())
            return -1;
        if (IsBlank(*scanner))
            return ++scanner, 1;
        if (*scanner > 0)
            return -1;
        const std::string_view rest(scanner.first, scanner.last - scanner.first);
        for (const std::string_view unseen : {"\u00A0", "\xA0", "\u200B", "\uFEFF"}) // which come with pasted code
            if (rest.starts_with(unseen))
                return scanner.first += unseen.size(), unseen.size();
        return -1;
    }
};

inline auto WhiteSpace()
{
    return spirit::functor_parser<Blank>();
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
