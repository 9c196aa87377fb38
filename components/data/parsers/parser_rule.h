/// Grammars that are put together while the program runs.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

/// How a text is matched. White space is skipped before each element. A repetition gives nothing back, and the first
/// alternative that matches is final. Copies share what they are made of, which never changes.
class ParserRule {
public:
    /// Matches nothing.
    ParserRule() = default;

    // The elements.
    static ParserRule Literal(std::string literal);
    static ParserRule Character(std::function<bool(char)> accepts);
    static ParserRule Integer();
    static ParserRule Real();

    friend ParserRule operator>>(const ParserRule& first, const ParserRule& second);
    friend ParserRule operator|(const ParserRule& first, const ParserRule& second);
    ParserRule Optional() const;
    ParserRule AtLeast(int times) const;
    /// Hands over what it has matched, at once and each time, even in an alternative that goes on to fail.
    ParserRule Captured(std::function<void(std::string_view)> receive) const;

    /// A rule that may be a part of itself: `define` gets what stands for it there.
    static ParserRule Recursive(const std::function<ParserRule(const ParserRule& itself)>& define);

    /// Whether it matches the whole text. A match that takes far more steps than the text has characters fails.
    bool Accepts(std::string_view text) const;

private:
    struct Parse;
    using Matcher = std::function<bool(Parse&)>;

    explicit ParserRule(Matcher matcher);
    /// `measure` answers the length of the element that a text begins with, or -1.
    static ParserRule Element(std::function<ptrdiff_t(std::string_view)> measure);
    /// A failure consumes nothing.
    bool Match(Parse& parse) const;

    std::shared_ptr<const Matcher> m_matcher;
};
