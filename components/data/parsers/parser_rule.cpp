#include "components/data/parsers/parser_rule.h"

#include "platform/scope.h"
#include "platform/text/encoding.h"
#include "platform/text/text.h"
#include "platform/threads/stack.h"

#include <boost/spirit/include/classic_core.hpp>

namespace spirit = boost::spirit::classic;

namespace {

// Alternatives that begin alike can take exponential time, so a parse has only so many steps.
constexpr int64_t kStepsForAnyText = 2'000'000;
constexpr int64_t kStepsForEachCharacter = 200;
constexpr int kStepsOfACapture = 20;

/// How often rules may lie within themselves.
constexpr int kDeepestRecursion = 64;

template <class Parser>
ptrdiff_t LengthOf(const Parser& parser, std::string_view text)
{
    const auto match = spirit::parse(text.data(), text.data() + text.size(), parser);
    return match.hit ? match.stop - text.data() : -1;
}

} // namespace

struct ParserRule::Parse {
    std::string_view rest;
    int64_t stepsLeft;
    int recursions = 0;
};

ParserRule::ParserRule(Matcher matcher) : m_matcher(std::make_shared<Matcher>(std::move(matcher))) {}

bool ParserRule::Match(Parse& parse) const
{
    if (StackIsHalfUsed())
        parse.stepsLeft = 0;
    const std::string_view before = parse.rest;
    if (--parse.stepsLeft > 0 && m_matcher && *m_matcher && (*m_matcher)(parse) && parse.stepsLeft > 0)
        return true;
    parse.rest = before;
    return false;
}

bool ParserRule::Accepts(std::string_view text) const
{
    Parse parse{text, kStepsForAnyText + kStepsForEachCharacter * std::ssize(text)};
    return Match(parse) && Trim(parse.rest).empty();
}

// Elements

ParserRule ParserRule::Element(std::function<ptrdiff_t(std::string_view)> measure)
{
    return ParserRule([=](Parse& parse) {
        const std::string_view start = TrimLeft(parse.rest);
        const ptrdiff_t length = measure(start);
        const std::string_view rest = start.substr(std::max<ptrdiff_t>(length, 0));
        parse.stepsLeft -= parse.rest.size() - rest.size();
        parse.rest = rest;
        return length >= 0;
    });
}

ParserRule ParserRule::Literal(std::string literal)
{
    return Element([literal, other = InOtherEncoding(literal)](std::string_view text) {
        return text.starts_with(literal) ? std::ssize(literal) : text.starts_with(other) ? std::ssize(other) : -1;
    });
}

ParserRule ParserRule::Character(std::function<bool(char)> accepts)
{
    return Element([=](std::string_view text) { return !text.empty() && accepts(text.front()) ? 1 : -1; });
}

ParserRule ParserRule::Integer()
{
    return Element([](std::string_view text) { return LengthOf(spirit::int_p, text); });
}

ParserRule ParserRule::Real()
{
    return Element([](std::string_view text) { return LengthOf(spirit::real_p, text); });
}

// Rules made of rules

ParserRule operator>>(const ParserRule& first, const ParserRule& second)
{
    return ParserRule([=](auto& parse) { return first.Match(parse) && second.Match(parse); });
}

ParserRule operator|(const ParserRule& first, const ParserRule& second)
{
    return ParserRule([=](auto& parse) { return first.Match(parse) || second.Match(parse); });
}

ParserRule ParserRule::Optional() const
{
    return ParserRule([rule = *this](Parse& parse) { return rule.Match(parse) || true; });
}

ParserRule ParserRule::AtLeast(int times) const
{
    return ParserRule([rule = *this, times](Parse& parse) {
        int matches = 0;
        for (size_t left = parse.rest.size(); rule.Match(parse); left = parse.rest.size()) {
            ++matches;
            if (parse.rest.size() == left) // it would match nothing for ever
                break;
        }
        return matches >= times;
    });
}

ParserRule ParserRule::Captured(std::function<void(std::string_view)> receive) const
{
    return ParserRule([rule = *this, receive](Parse& parse) {
        const std::string_view start = parse.rest;
        if (!rule.Match(parse))
            return false;
        const std::string_view matched = start.substr(0, start.size() - parse.rest.size());
        parse.stepsLeft -= kStepsOfACapture + matched.size();
        receive(Trim(matched));
        return true;
    });
}

ParserRule ParserRule::Recursive(const std::function<ParserRule(const ParserRule&)>& define)
{
    const auto matcher = std::make_shared<Matcher>();
    // It owns its parts, so they must not own it.
    const ParserRule itself([whole = std::weak_ptr(matcher)](Parse& parse) {
        const ScopedValue deeper(parse.recursions, parse.recursions + 1);
        const auto match = whole.lock();
        return parse.recursions <= kDeepestRecursion && match && *match && (*match)(parse);
    });

    ParserRule defined = define(itself);
    if (itself.m_matcher.use_count() == 1 || !defined.m_matcher)
        return defined;
    *matcher = [defined](Parse& parse) { return defined.Match(parse); };
    defined.m_matcher = matcher;
    return defined;
}
