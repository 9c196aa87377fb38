#include "asm/reading/grammar.h"

#include "asm/reading/lexical.h"
#include "asm/units/var.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <algorithm>
#include <bit>
#include <set>

namespace {

namespace spirit = lexical::spirit;

constexpr std::string_view kRegisters[] = {"eax", "ebx", "ecx", "edx", "ebp", "edi"};

struct TableName {
    std::string_view name;
    SharedTable table;
};

constexpr TableName kTableNames[] = {
    {"sine", SharedTable::Sine}, {"sawtooth", SharedTable::Sawtooth}, {"triangle", SharedTable::Triangle}};
constexpr TableName kEngineTableNames[] = {{"table_sine", SharedTable::Sine}, {"table_saw", SharedTable::Sawtooth}};

/// What a token was read as, if it was there.
using Found = std::optional<LexemeKind>;

Found As(LexemeKind kind, bool found)
{
    return found ? Found(kind) : std::nullopt;
}

LexemeKind KindOfLiteral(std::string_view literal)
{
    if (literal.size() == 1)
        return LexemeKind::Punctuation;
    return std::ranges::count(kRegisters, literal) ? LexemeKind::Register : LexemeKind::Word;
}

/// A position in a text, and the tokens that can be read from it. Spirit reads them; the forms say which comes next.
class Scanner {
public:
    Scanner(std::string_view text, Comments comments, int position = 0)
        : m_text(text), m_comments(comments), m_position(position)
    {
    }

    int Position() const { return m_position; }

    /// The first character of the next token; none at the end of the text.
    std::optional<uint8_t> Peek()
    {
        SkipBlanks();
        return Rest().empty() ? std::nullopt : std::optional<uint8_t>(Rest().front());
    }

    /// Reads a whole statement of one form and appends its lexemes, or changes nothing.
    std::optional<Statement> ReadStatement(const Form& form, std::vector<Lexeme>& lexemes)
    {
        const int start = m_position;
        Statement statement{&form, {}, static_cast<int>(lexemes.size()), static_cast<int>(form.Tokens().size())};
        for (const Token& token : form.Tokens()) {
            const int begin = m_position;
            const Found kind = ReadToken(token, statement.operands);
            if (!kind) {
                m_misfit = {begin, &token};
                m_position = start;
                lexemes.resize(statement.firstLexeme);
                return std::nullopt;
            }
            const bool isKeyword = kind == LexemeKind::Word && begin == start;
            lexemes.push_back({isKeyword ? LexemeKind::Keyword : *kind, begin, m_position});
            SkipBlanks();
        }
        return statement;
    }

    /// What the form of the last statement that wasn't read wants, and where.
    struct Misfit {
        int position;
        const Token* wanted;
    };
    const Misfit& GetMisfit() const { return m_misfit; }

private:
    Found ReadToken(const Token& token, Operands& operands)
    {
        using enum LexemeKind;
        // clang-format off
        switch (token.slot) {
        case Slot::Literal:        return ReadLiteral(token.text) ? Found(KindOfLiteral(token.text)) : std::nullopt;
        case Slot::OneOf:          return As(Register, ReadOneOf(token.text));
        case Slot::FirstXmm:       return As(Xmm, ReadXmm(operands.x));
        case Slot::SecondXmm:      return As(Xmm, ReadXmm(operands.y));
        case Slot::Register:       return As(Register, ReadRegister());
        case Slot::Digit:          return As(Digit, ReadDigit('7', operands.digit));
        case Slot::Lane:           return As(Digit, ReadDigit('3', operands.digit));
        case Slot::Predicate:      return As(Digit, ReadDigit('7', operands.immediate));
        case Slot::Integer:        return As(Integer, ReadInteger(operands.immediate));
        case Slot::Address:        return ReadAddress(operands);
        case Slot::Mask:           return ReadHex(operands.immediate) ? Integer : ReadAddress(operands);
        case Slot::EngineTable:    return As(Table, ReadTable(kEngineTableNames, operands));
        case Slot::Offset:         return As(Integer, ReadInteger(operands.displacement));
        case Slot::UnsignedOffset: return As(Integer, ReadUnsigned(operands.displacement));
        case Slot::Scale:          return As(Integer, ReadScale(operands.scaleShift));
        case Slot::Count:          return As(Integer, ReadCount(operands.immediate));
        case Slot::FirstReal:      return As(Real, ReadReal(operands.firstReal));
        case Slot::SecondReal:     return As(Real, ReadReal(operands.secondReal));
        case Slot::Variable:
        case Slot::DoubleVariable:
        case Slot::KnownVariable:
        case Slot::Name:           return As(Name, ReadName(lexical::Letter(), operands.name));
        case Slot::JumpTarget:     return As(JumpTarget, ReadName(lexical::Letter(), operands.name));
        case Slot::Label:          ReadName(lexical::LetterOrDigit(), operands.name); return Label; // may be empty
        case Slot::EngineName:     ReadName(lexical::LetterOrDigit(), operands.name); return Name;  // likewise
        }
        // clang-format on
        return std::nullopt;
    }

    std::string_view Rest() const { return m_text.substr(m_position); }
    std::string_view Since(int begin) const { return m_text.substr(begin, m_position - begin); }

    template <class Parser>
    bool Read(const Parser& parser)
    {
        const auto result = spirit::parse(m_text.data() + m_position, m_text.data() + m_text.size(), parser);
        if (result.hit)
            m_position += result.length;
        return result.hit;
    }

    void SkipBlanks() { m_position = m_text.size() - WithoutBlanks(Rest(), m_comments).size(); }

    bool ReadLiteral(std::string_view literal)
    {
        const bool found = Rest().starts_with(literal);
        if (found)
            m_position += literal.size();
        return found;
    }

    bool ReadOneOf(std::string_view words)
    {
        const size_t bar = words.find('|');
        return ReadLiteral(words.substr(0, bar)) || (bar != words.npos && ReadOneOf(words.substr(bar + 1)));
    }

    bool ReadRegister()
    {
        return std::ranges::any_of(kRegisters, [this](std::string_view name) { return ReadLiteral(name); });
    }

    bool ReadDigit(char last, int& value)
    {
        return Read(spirit::range_p('0', last)[([&value](char digit) { value = digit - '0'; })]);
    }

    bool ReadXmm(int& number)
    {
        if (!ReadLiteral("xmm"))
            return false;
        SkipBlanks();
        return ReadDigit('7', number);
    }

    bool ReadInteger(int32_t& value) { return Read(spirit::int_p[spirit::assign_a(value)]); }
    bool ReadUnsigned(int32_t& value) { return Read(spirit::uint_p[spirit::assign_a(value)]); }
    bool ReadHex(int32_t& value) { return Read("0x" >> spirit::hex_p[spirit::assign_a(value)]); }
    bool ReadCount(int32_t& count) { return ReadInteger(count) && CVarFloatArray::IsValidCount(count); }

    bool ReadScale(int& shift)
    {
        int32_t scale = 0;
        const bool found = ReadUnsigned(scale);
        shift = scale == 2 || scale == 4 || scale == 8 ? std::countr_zero<unsigned>(scale) : 0;
        return found;
    }

    bool ReadReal(float& value)
    {
        const int begin = m_position;
        const bool found = Read(lexical::Real());
        value = static_cast<float>(LeadingReal(Since(begin)));
        return found;
    }

    bool ReadTable(std::span<const TableName> names, Operands& operands)
    {
        for (const auto& [name, table] : names) {
            if (ReadLiteral(name)) {
                operands.table = table;
                return true;
            }
        }
        return false;
    }

    Found ReadAddress(Operands& operands)
    {
        return ReadInteger(operands.immediate) ? LexemeKind::Integer
                                               : As(LexemeKind::Table, ReadTable(kTableNames, operands));
    }

    /// Blanks and comments between the characters of a name belong to it.
    template <class Parser>
    bool ReadName(const Parser& firstCharacter, std::string_view& name)
    {
        const int begin = m_position;
        if (!Read(firstCharacter >> *lexical::NameCharacter()))
            return false;
        int end = 0;
        do {
            end = m_position;
            SkipBlanks();
        } while (Read(+lexical::NameCharacter()));
        m_position = end;
        name = Since(begin);
        return true;
    }

    std::string_view m_text;
    Comments m_comments;
    int m_position;
    Misfit m_misfit{};
};

/// A statement of this form.
std::string Example(const Form& form)
{
    std::string example;
    for (const char character : form.Statement()) {
        switch (static_cast<Slot>(character)) {
        case Slot::FirstXmm: example += "xmm0"; break;
        case Slot::SecondXmm: example += "xmm1"; break;
        case Slot::Digit:
        case Slot::Predicate: example += "0"; break;
        case Slot::Integer:
        case Slot::Address:
        case Slot::Mask:
        case Slot::Offset: example += "1"; break;
        case Slot::Count: example += "8"; break;
        case Slot::FirstReal: example += "0.5"; break;
        case Slot::SecondReal: example += "1"; break;
        case Slot::Variable:
        case Slot::DoubleVariable:
        case Slot::KnownVariable:
        case Slot::Name: example += "name"; break;
        case Slot::JumpTarget: example += "label"; break;
        default: example += character;
        }
    }
    return example;
}

} // namespace

std::string_view WithoutBlanks(std::string_view text, Comments comments)
{
    // Most tokens have no more than this before them, which is told much quicker than what is looked for below.
    text.remove_prefix(std::ranges::find_if_not(text, lexical::IsBlank) - text.begin());
    if (text.empty() || (text.front() > ' ' && text.front() != '/'))
        return text;
    return text.substr(comments == Comments::Skipped ? lexical::LengthOf(*lexical::skip_grammar(), text)
                                                     : lexical::LengthOf(*lexical::WhiteSpace(), text));
}

Grammar::Grammar(std::span<const Form> forms)
{
    for (const Form& form : forms) {
        const Token& first = form.Tokens().front();
        if (first.slot == Slot::Literal)
            m_candidates[static_cast<uint8_t>(first.text.front())].push_back(&form);
        else
            for (auto& candidates : m_candidates)
                candidates.push_back(&form);
    }
}

Reading Grammar::Read(std::string_view text, Comments comments) const
{
    Reading reading;
    Scanner scanner(text, comments);
    while (const auto first = scanner.Peek()) {
        const int start = scanner.Position();
        std::optional<Statement> statement;
        for (const Form* form : m_candidates[*first])
            if ((statement = scanner.ReadStatement(*form, reading.lexemes)))
                break;

        if (!statement || statement->form->GetRole() == Role::Refused) {
            std::erase_if(reading.lexemes, [start](const Lexeme& lexeme) { return lexeme.begin >= start; });
            reading.stop = Explain(text, start, comments);
            break;
        }
        reading.statements.push_back(*statement);
    }
    return reading;
}

std::vector<const Form*> Grammar::FormsOf(std::string_view keyword) const
{
    std::vector<const Form*> forms;
    if (!keyword.empty())
        std::ranges::copy_if(m_candidates[static_cast<uint8_t>(keyword.front())], std::back_inserter(forms),
                             [=](const Form* form) { return form->Tokens().front().text == keyword; });
    return forms;
}

/// Goes by the forms that begin with the same word, and by how far each of them reads on.
TextStop Grammar::Explain(std::string_view text, int start, Comments comments) const
{
    const auto wordAt = [text](int position) {
        return text.substr(position, lexical::LengthOf(*lexical::NameCharacter(), text.substr(position)));
    };
    if (text.substr(start).starts_with("/*"))
        return TextStop::At(text, start, "this comment is never closed by \"*/\"");
    const std::string_view word = wordAt(start);
    const std::vector<const Form*> forms = FormsOf(word);
    if (forms.empty() && !FormsOf(ToLower(word)).empty())
        return TextStop::At(text, start, InQuotes(word) + " has to be written in small letters");
    if (forms.empty())
        return TextStop::At(
            text, start, (word.empty() ? InQuotes(text.substr(start), 1) : InQuotes(word)) + " is no instruction here");

    int furthest = start;
    bool wantsEnd = false;
    std::set<std::string> examples;
    for (const Form* form : forms) {
        Scanner scanner(text, comments, start);
        std::vector<Lexeme> unused;
        if (scanner.ReadStatement(*form, unused) || form->Has(Slot::Register)) // it is refused, or has no machine code
            continue;
        const auto [position, wanted] = scanner.GetMisfit();
        if (position > furthest) {
            furthest = position;
            wantsEnd = false;
            examples.clear();
        }
        if (position == furthest) {
            wantsEnd |= wanted->text == ";";
            examples.insert(Example(*form));
        }
    }

    const std::string_view read = text.substr(start, furthest - start);
    const size_t lineEnd = read.find_first_of("\r\n");
    if (wantsEnd && (lineEnd != read.npos || furthest == std::ssize(text) || !FormsOf(wordAt(furthest)).empty())) {
        const std::string_view line = TrimRight(read.substr(0, lineEnd));
        return TextStop::At(text, start + line.size(), "\";\" is missing after " + InQuotes(line));
    }

    const std::string_view statement = text.substr(start, text.find_first_of(";\r\n", start) + 1 - start);
    std::string reason = InQuotes(TrimRight(statement)) + " is not understood";
    reason += examples.empty() ? "" : examples.size() == 1 ? "; there is" : "; there are";
    for (const std::string& example : examples)
        reason += " " + example;
    return TextStop::At(text, start, reason);
}

Reading ReadAsmText(std::string_view text, Comments comments)
{
    static const Grammar grammar(AssemblerForms());
    return grammar.Read(text, comments);
}
