#pragma once

/// What the grammars of this folder share. They are Boost.Spirit classic grammars whose rules live on the stack of
/// one call, so any of them may run inside any other. For source files only: Spirit is slow to compile.

#include "asm/reading/lexical.h"
#include "platform/scope.h"
#include "platform/text/numbers.h"

#include <boost/spirit/include/classic_symbols.hpp>

#include <string_view>

namespace grammar {

using namespace boost::spirit::classic;

/// Outside `lexeme_d`, blanks may stand between its characters.
inline auto Identifier()
{
    return lexical::Letter() >> *lexical::NameCharacter();
}

/// The same, and there may be none.
inline auto LettersAndDigits()
{
    return *lexical::LetterOrDigit();
}

inline auto Integer()
{
    return lexeme_d[!(ch_p('+') | '-') >> +lexical::Digit()];
}

inline auto Real()
{
    return lexeme_d[lexical::Real()];
}

template <class Skipper>
using RuleWith = rule<scanner<const char*, scanner_policies<skip_parser_iteration_policy<Skipper>>>>;
using Rule = RuleWith<decltype(lexical::skip_grammar())>;
using RuleWithoutComments = RuleWith<decltype(lexical::WhiteSpace())>;

/// Reads as much of the text as fits, and answers what is left after that and the blanks behind it.
inline std::string_view Read(std::string_view text, const Rule& start)
{
    const auto skipper = lexical::skip_grammar();
    const char* stop = parse(text.begin(), text.end(), start, skipper).stop;
    return {parse(stop, text.end(), *skipper).stop, text.end()};
}

inline void Read(std::string_view text, const RuleWithoutComments& start)
{
    parse(text.begin(), text.end(), start, lexical::WhiteSpace());
}

/// For an action that wants the text: single characters and tables would hand it their value.
auto AsText(const auto& token)
{
    return token >> epsilon_p;
}

/// A semantic action that is given the matched text.
template <class Action>
auto WithText(Action action)
{
    return [action](const char* first, const char* last) { action(std::string_view(first, last)); };
}

/// A semantic action that keeps the matched text.
inline auto Into(std::string_view& text)
{
    return WithText([&text](std::string_view matched) { text = matched; });
}

/// A semantic action that doesn't care what was matched.
template <class Action>
auto Do(Action action)
{
    return [action](auto&&...) { action(); };
}

inline float ToFloat(std::string_view real)
{
    return static_cast<float>(LeadingReal(real));
}

/// Matches the longest of the names that the text begins with.
class Names : public symbols<> {
public:
    void Add(std::string_view name)
    {
        // The table recurses once for each character, and marks the end of a name with a zero.
        constexpr size_t kLongestName = 1000;
        if (!name.empty() && name.size() <= kLongestName && name.find('\0') == name.npos)
            add(name.begin(), name.end());
    }

    auto Adder()
    {
        return WithText([this](std::string_view name) { Add(name); });
    }
};

/// A parser made of a function that takes the scanner and returns the match.
template <class Function>
struct FunctionParser : parser<FunctionParser<Function>> {
    using self_t = FunctionParser;

    explicit FunctionParser(Function function) : function(function) {}

    template <class Scanner>
    typename parser_result<self_t, Scanner>::type parse(const Scanner& scan) const
    {
        return function(scan);
    }

    Function function;
};

/// `head >> tail`, and then the action with the head's text, however deeply the tail nested in between.
template <class Head, class Tail, class Action>
auto After(const parser<Head>& head, const parser<Tail>& tail, Action action)
{
    // A sequence holds rules and tables by reference and everything else by value.
    return FunctionParser([both = head >> tail, action](const auto& scan) {
        std::string_view text;
        const match<> hit = (AsText(both.left())[Into(text)] >> both.right()).parse(scan);
        if (hit)
            action(text);
        return hit;
    });
}

/// The rule, unless brackets are nested so deeply that reading on would exhaust the stack.
template <class AnyRule>
auto Nested(const AnyRule& inner, int& depth)
{
    return FunctionParser([&inner, &depth](const auto& scan) {
        constexpr int kDeepestNesting = 200;
        const ScopedValue deeper(depth, depth + 1);
        return depth > kDeepestNesting ? match<>() : match<>(inner.parse(scan));
    });
}

} // namespace grammar
