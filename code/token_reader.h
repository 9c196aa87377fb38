#pragma once

/// What the readers of the DSP code language and of the event language share: their tokens, the colours of these, and
/// what is said where a text doesn't fit. A grammar is written as functions that take one token after the other.

#include "asm/reading/format.h"
#include "asm/reading/grammar.h"

/// What a reader has to say about a text, besides its meaning.
struct TextRemarks {
    std::vector<CFormat> colours;
    std::optional<TextStop> stop;  ///< the first place that doesn't fit the language
    std::optional<TextStop> doubt; ///< the first that fits, and can hardly do what its author wants
};

class TokenReader {
protected:
    using Colour = std::optional<CodeColour>; ///< none leaves a token black

    TokenReader(std::string_view text, Comments comments);

    // What comes next. Blanks have been skipped.

    bool IsAtEnd() const { return Rest().empty(); }
    bool Sees(std::string_view symbol) const { return Rest().starts_with(symbol); }
    /// The first of the symbols that stands here.
    std::optional<std::string_view> FindNext(std::span<const std::string_view> symbols) const;
    /// As many letters, digits and underscores as there are.
    std::string_view PeekWord() const;
    bool SeesLetter() const;
    /// Whether the symbol follows after that word.
    bool SeesBehindWord(std::string_view symbol) const { return SeesBehind(PeekWord(), symbol); }
    bool SeesBehind(std::string_view token, std::string_view symbol) const;
    /// Whether the last token was the last of its line.
    bool IsLineOver() const;
    /// The next word or symbol, in quotes.
    std::string Quote() const;

    // Each takes a token and answers it, or false or nothing where it isn't there.

    bool Take(std::string_view symbol, Colour colour = CodeColour::Magenta);
    std::string_view TakeWord(Colour colour) { return TakeFirst(PeekWord().size(), colour); }
    std::string_view TakeFirst(size_t length, Colour colour);
    std::string_view TakeReal();
    std::string_view TakeInteger(Colour colour = CodeColour::DarkOlive);

    std::string_view Rest() const { return m_text.substr(m_position); }
    int Position() const { return m_position; }
    int PlaceOf(std::string_view word) const { return word.data() - m_text.data(); }
    /// From there to the end of the last token.
    std::string_view Since(int position) const { return m_text.substr(position, m_end - position); }

    /// Ends the reading.
    struct Misfit {};

    /// The next token is at fault.
    [[noreturn]] void Fail(std::string reason) { FailAt(m_position, std::move(reason)); }
    [[noreturn]] void FailAt(int position, std::string reason);
    /// Takes a symbol that has to stand here. Where the line is over, it was forgotten there, and not on the next.
    void Expect(std::string_view symbol, Colour colour = CodeColour::Magenta);

    /// Leaves the rest black, and reads on.
    void Reject(int position, std::string reason);
    bool HasStopped() const { return m_remarks.stop.has_value(); }
    void Doubt(int position, std::string reason);

    TextRemarks TakeRemarks() { return std::move(m_remarks); }

private:
    void MoveTo(int position);

    std::string_view m_text;
    Comments m_comments;
    int m_position = 0;
    int m_end = 0; ///< of the last token
    TextRemarks m_remarks;
};
