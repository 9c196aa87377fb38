#pragma once

#include "asm/forms/form.h"
#include "asm/reading/text_stop.h"

#include <vector>

/// What a stretch of text was read as.
enum class LexemeKind : uint8_t {
    Keyword, ///< the first word of a statement
    Word,    ///< any other fixed word: st, rand
    Punctuation,
    Register,
    Xmm,
    Name,
    JumpTarget,
    Label, ///< without its colon
    Integer,
    Real,
    Digit,
    Table,
};

struct Lexeme {
    LexemeKind kind;
    int begin;
    int end;
};

struct Statement {
    const Form* form;
    Operands operands;
    int firstLexeme;
    int lexemeCount;
};

/// A text as far as it was understood. Names point into the text.
struct Reading {
    std::vector<Statement> statements;
    std::vector<Lexeme> lexemes;
    std::optional<TextStop> stop;

    std::span<const Lexeme> LexemesOf(const Statement& statement) const
    {
        return std::span(lexemes).subspan(statement.firstLexeme, statement.lexemeCount);
    }
};

enum class Comments { Skipped, NotAllowed };

/// The text from its first token on.
std::string_view WithoutBlanks(std::string_view text, Comments comments);

/// Reads texts by a table of forms. Built once for each table; it keeps nothing of the texts.
class Grammar {
public:
    explicit Grammar(std::span<const Form> forms);

    Reading Read(std::string_view text, Comments comments) const;

private:
    std::vector<const Form*> FormsOf(std::string_view keyword) const;
    TextStop Explain(std::string_view text, int start, Comments comments) const;

    /// For each first character, the forms that may begin with it, in the table's order.
    std::array<std::vector<const Form*>, 256> m_candidates;
};

/// Reads a text of the assembler language.
Reading ReadAsmText(std::string_view text, Comments comments = Comments::Skipped);
