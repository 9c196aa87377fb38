/// The reader of each language says what its words are, so the colours and the compiler can't disagree.

#include "code/colouring.h"

#include "asm/reading/grammar.h"
#include "code/dsp/reader.h"
#include "code/events/event_text.h"
#include "platform/text/text.h"

#include <optional>
#include <set>

namespace {

using Labels = std::set<std::string_view>;

std::string_view TextOf(const Lexeme& lexeme, std::string_view text)
{
    return Trim(text.substr(lexeme.begin, lexeme.end - lexeme.begin));
}

std::optional<CodeColour> ColourOf(LexemeKind kind, std::string_view word, const Labels& labels)
{
    using enum CodeColour;
    switch (kind) {
    case LexemeKind::Keyword: return Magenta;
    case LexemeKind::Register:
    case LexemeKind::Xmm: return Blue;
    case LexemeKind::Name: return Green;
    case LexemeKind::JumpTarget: return labels.contains(word) ? Blue : Red;
    case LexemeKind::Integer: return Maroon;
    case LexemeKind::Real:
    case LexemeKind::Digit:
    case LexemeKind::Table: return Olive;
    case LexemeKind::Punctuation: return word == "+" ? std::nullopt : std::optional(Black);
    case LexemeKind::Word:
    case LexemeKind::Label: break;
    }
    return std::nullopt;
}

} // namespace

std::vector<CFormat> FormatAsmCode(std::string_view text)
{
    const Reading reading = ReadAsmText(text);
    Labels labels;
    for (const Lexeme& lexeme : reading.lexemes)
        if (lexeme.kind == LexemeKind::Label)
            labels.insert(TextOf(lexeme, text));

    std::vector<CFormat> spans;
    spans.reserve(reading.lexemes.size());
    for (const Statement& statement : reading.statements) {
        const std::span<const Lexeme> lexemes = reading.LexemesOf(statement);
        for (const Lexeme& lexeme : lexemes)
            if (const auto colour = ColourOf(lexeme.kind, TextOf(lexeme, text), labels))
                spans.push_back({lexeme.begin, lexeme.end, *colour});

        // Labels and stage switches have one colour from end to end.
        const Role role = statement.form->GetRole();
        if (role == Role::Label || role == Role::Stage)
            spans.push_back({lexemes.front().begin, lexemes.back().end,
                             role == Role::Label ? CodeColour::Blue : CodeColour::Black});
    }
    return spans;
}

std::vector<CFormat> FormatEasyCode(std::string_view text)
{
    return ReadDspCode(text).colours;
}

std::vector<CFormat> FormatEventCode(std::string_view text)
{
    return SplitEventCode(text).colours;
}
