#include "code/dsp/reader.h"

#include "code/dsp/translator.h"
#include "platform/scope.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <algorithm>
#include <set>

namespace {

using enum CodeColour;
using Words = std::span<const std::string_view>;

// clang-format off
constexpr std::string_view kConnectorTypes[]= {"streamin",  "polyin",  "monoin",  "polyboolin",  "streamboolin",
                                                "streamout", "polyout", "monoout", "polyboolout", "streamboolout"};
constexpr std::string_view kSums[]          = {"+", "-"};
constexpr std::string_view kProducts[]      = {"%", "*", "/", "&", "|", "<=", "<", ">=", ">", "==", "!="};
constexpr std::string_view kArithmetic[]    = {"+", "-", "*", "/", "%"};
constexpr std::string_view kFunctions[]     = {"log10", "rndint", "int", "sin1", "cos1", "tan1"}; // of one value
constexpr std::string_view kExtremes[]      = {"max", "min"};                                     // of two

constexpr std::string_view kBlocks[]         = {"stage", "hop", "loop", "float"};

/// For users who know another language.
constexpr std::pair<std::string_view, const char*> kForeignWords[] = {
    {"if",       "there is no \"if\"; comparisons choose, as in y = (a & (x > 0)) | (b & (x <= 0));"},
    {"else",     "there is no \"else\"; comparisons choose, as in y = (a & (x > 0)) | (b & (x <= 0));"},
    {"for",      "there is no \"for\"; a loop runs a fixed number of times: loop(4) { ... }"},
    {"while",    "there is no \"while\"; a loop runs a fixed number of times: loop(4) { ... }"},
    {"return",   "there is no \"return\"; an output has the value that it was given last"},
    {"int",      "there are only floats, and \"float\" declares them at the top"},
    {"double",   "there are only floats, and \"float\" declares them at the top"},
    {"floatin",  "\"floatin\" belongs to event code; here it is \"streamin\""},
    {"floatout", "\"floatout\" belongs to event code; here it is \"streamout\""},
};
// clang-format on

bool IsOneOf(Words words, std::string_view word)
{
    return std::ranges::count(words, word) > 0;
}

bool IsKeyword(std::string_view word)
{
    return IsOneOf(kConnectorTypes, word) || IsOneOf(kFunctions, word) || IsOneOf(kExtremes, word) ||
           IsOneOf(kBlocks, word);
}

class DspReader : TokenReader {
public:
    explicit DspReader(std::string_view text) : TokenReader(text, Comments::Skipped) {}

    TextRemarks Read(const DspStart& start) &&
    {
        const auto asFarAsItFits = [](const auto& read) {
            try {
                read();
            } catch (const Misfit&) {
            }
        };
        asFarAsItFits([this] {
            while (ReadDeclaration()) {
            }
        });
        if (start)
            m_translator = &start(m_declarations);
        asFarAsItFits([this] {
            while (!IsAtEnd() && !HasStopped())
                ReadStep(Within::Text);
        });
        return TakeRemarks();
    }

private:
    using T = DspTranslator;
    using Action = void (T::*)(std::string_view word);

    void Then(Action act, std::string_view word)
    {
        if (m_translator)
            (m_translator->*act)(word);
    }

    // Declarations

    using ConnectorType = std::optional<std::string_view>; ///< none for a `float`

    /// False where the statements begin.
    bool ReadDeclaration()
    {
        const ConnectorType type = FindNext(kConnectorTypes);
        if (!type && !Sees("float"))
            return false;
        // A name may begin with a keyword: `floating = 1;` declares `ing`, but `floating = a;` is a statement.
        if (IsDeclared(PeekWord()) && !DspReader(Rest()).IsDeclaration(type))
            return false;
        ReadDeclaration(type);
        return true;
    }

    bool IsDeclaration(ConnectorType type)
    {
        try {
            ReadDeclaration(type);
            return true;
        } catch (const Misfit&) {
            return false;
        }
    }

    void ReadDeclaration(ConnectorType type) { type ? ReadConnector(*type) : ReadVariables(); }

    bool IsDeclared(std::string_view name) const { return m_scalars.contains(name) || m_arrays.contains(name); }

    void ReadConnector(std::string_view type)
    {
        const int start = Position();
        Take(type);
        const std::string_view name = TakeNewName();
        if (Sees(","))
            Fail("each input and output has a declaration of its own");
        Expect(";");
        DoubtIfRepeated(name, m_connectors);
        m_declarations.connectors.push_back({type, name, Since(start)});
        m_scalars.insert(name);
        if (type.find("bool") != type.npos)
            m_comparisons.insert(name);
    }

    void ReadVariables()
    {
        const std::string_view word = PeekWord();
        Take("float", Green);
        do
            ReadVariable();
        while (Take(","));
        if (!Sees(";"))
            FailIfForeign(word);
        Expect(";");
    }

    void ReadVariable()
    {
        DspFloat& variable = m_declarations.floats.emplace_back(DspFloat{TakeNewName()});
        DoubtIfRepeated(variable.name, m_floats);
        if (Take("[")) {
            const std::string_view size = TakeInteger();
            if (size.empty())
                Fail("the size of an array is a whole number, and not " + Quote());
            Expect("]");
            variable.arraySize = LeadingInt(size);
        }
        (variable.arraySize ? m_arrays : m_scalars).insert(variable.name);
        if (!Take("="))
            return;
        if (!variable.arraySize || !Take("rand", Green)) {
            variable.initial = ReadNumber();
            return;
        }
        DspRandomRange range;
        Expect("(");
        range.minimum = ReadNumber();
        Expect(",");
        range.maximum = ReadNumber();
        Expect(")");
        variable.initial = range;
    }

    /// A connector and a float may share a name: that is the value of an input that isn't linked.
    void DoubtIfRepeated(std::string_view name, std::set<std::string_view>& others)
    {
        if (!others.insert(name).second)
            Doubt(PlaceOf(name), InQuotes(name) + " is declared twice, and only one of the two works");
    }

    float ReadNumber()
    {
        const std::string_view number = TakeReal();
        if (number.empty())
            Fail("only a number can stand here, and not " + Quote());
        return LeadingReal(number);
    }

    std::string_view TakeNewName()
    {
        if (!SeesLetter())
            Fail("a name has to begin with a letter, and not with " + Quote());
        return TakeWord(Blue);
    }

    // Blocks and statements

    /// A block can hold only what is named behind its own kind.
    enum class Within { Text, Stage, Repeat };

    void ReadStep(Within within)
    {
        const std::string_view word = SeesBehindWord("(") ? PeekWord() : "";
        if (word == "stage")
            ReadBlock(within, Within::Stage, &T::BeginStage, &T::EndStage);
        else if (word == "hop")
            ReadBlock(within, Within::Repeat, &T::BeginHop, &T::EndHop);
        else if (word == "loop")
            ReadBlock(within, Within::Repeat, &T::BeginLoop, &T::EndLoop);
        else
            ReadStatement();
    }

    void ReadBlock(Within outer, Within own, Action begin, Action end)
    {
        if (own <= outer)
            Fail(Quote() + " can't stand within " + (outer == Within::Stage ? "a stage" : "a hop or a loop"));
        const std::string_view keyword = TakeWord(Green);
        Expect("(");
        const std::string_view number = own == Within::Stage ? TakeStage() : TakeInteger();
        if (number.empty())
            Fail(own == Within::Stage ? "the stages are 0, 1, 2 and 3"
                                      : "only a whole number can stand here, and not " + Quote());
        Expect(")");
        Then(begin, number);
        if (begin == &T::BeginHop && !T::CanHop(LeadingInt(number)))
            Doubt(PlaceOf(number), "a hop is 2, 4, 8 and so on up to 4096; this one runs on the first sample only");
        Expect("{");
        while (!Take("}")) {
            if (IsAtEnd())
                FailAt(PlaceOf(keyword), "this " + std::string(keyword) + " is never closed by a \"}\"");
            ReadStep(own);
        }
        Then(end, keyword);
    }

    std::string_view TakeStage()
    {
        const char digit = IsAtEnd() ? '\0' : Rest().front();
        return digit >= '0' && digit <= '3' ? TakeFirst(1, DarkOlive) : "";
    }

    void ReadStatement()
    {
        const std::string_view name = PeekWord();
        if (!IsDeclared(name))
            FailForNoStatement();
        const bool isElement = m_arrays.contains(name) && (SeesBehindWord("[") || !m_scalars.contains(name));
        TakeWord(Blue);
        if (isElement) {
            ReadIndex(name);
            Then(&T::SelectElement, name);
        } else if (Sees("[")) {
            Fail(InQuotes(name) + " is no array");
        }
        if (Sees("==") || !Take("="))
            FailForNoAssignment(name);
        const bool isComparison = ReadSum();
        if (!isElement) {
            if (isComparison)
                m_comparisons.insert(name);
            else
                m_comparisons.erase(name);
        }
        Finish(";");
        Then(isElement ? &T::AssignElement : &T::Assign, name);
    }

    [[noreturn]] void FailForNoAssignment(std::string_view name)
    {
        const std::string start = std::string(name) + " = ";
        const auto symbol = FindNext(kSums) ? FindNext(kSums) : FindNext(kProducts);
        if (symbol && *symbol != "==")
            Fail("write " + start + std::string(name) + " " + std::string(*symbol) + " ...;");
        Fail("a statement gives a value, as in " + start + "0;");
    }

    [[noreturn]] void FailForNoStatement()
    {
        if (FindNext(kConnectorTypes) || PeekWord() == "float")
            Fail("everything is declared at the top, before the first statement");
        if (Sees("}"))
            Fail("this \"}\" closes nothing");
        if (!SeesLetter())
            Fail("a statement can't begin with " + Quote());
        FailForUnknownName();
    }

    // Values. Each answers whether it is the result of a comparison: all bits or none, which is no number.

    bool ReadSum()
    {
        constexpr int kDeepestNesting = 200;
        const ScopedValue deeper(m_depth, m_depth + 1);
        if (m_depth > kDeepestNesting)
            Fail("brackets are nested too deeply");
        return ReadChain(kSums, &DspReader::ReadProduct);
    }

    bool ReadProduct() { return ReadChain(kProducts, &DspReader::ReadOperand); }

    /// As many operands as the operators join.
    bool ReadChain(Words operators, bool (DspReader::*readOperand)())
    {
        bool isComparison = (this->*readOperand)();
        while (const auto symbol = FindNext(operators)) {
            const int position = Position();
            Take(*symbol);
            const bool isNextComparison = (this->*readOperand)();
            if (IsOneOf(kArithmetic, *symbol)) {
                if (isComparison || isNextComparison)
                    Doubt(position, InQuotes(*symbol) + " can't use a comparison as a number; write 1 & (a > b), or "
                                                        "put what is compared in brackets, as in (a - b) > 0");
                isComparison = false;
            } else {
                const bool combines = *symbol == "&" || *symbol == "|";
                isComparison = !combines || (isComparison && isNextComparison);
            }
            Then(&T::ApplyOperator, *symbol);
        }
        return isComparison;
    }

    bool ReadOperand()
    {
        if (Take("(")) {
            const bool isComparison = ReadSum();
            Finish(")");
            return isComparison;
        }
        const std::string_view word = PeekWord();
        if (SeesBehind(word, "(") && (IsOneOf(kFunctions, word) || IsOneOf(kExtremes, word))) {
            ReadCall();
        } else if (const std::string_view number = TakeReal(); !number.empty()) {
            Then(&T::PushNumber, number);
        } else if (m_scalars.contains(word)) {
            Then(&T::PushScalar, TakeWord(Blue));
            return m_comparisons.contains(word);
        } else if (m_arrays.contains(word)) {
            TakeWord(Blue);
            ReadIndex(word);
            Then(&T::ReadElement, word);
        } else {
            FailForNoValue();
        }
        return false;
    }

    void ReadCall()
    {
        const std::string_view function = TakeWord(Green);
        const Colour brackets = function == "int" ? Colour() : Magenta;
        Take("(", brackets);
        ReadSum();
        if (IsOneOf(kExtremes, function)) {
            if (!Take(","))
                Fail(InQuotes(function) + " takes two values, as in " + std::string(function) + "(a, b)");
            ReadSum();
        } else if (Sees(",")) {
            Fail(InQuotes(function) + " takes one value");
        }
        Finish(")", brackets);
        Then(&T::CallFunction, function);
    }

    void ReadIndex(std::string_view array)
    {
        if (!Take("["))
            Fail(InQuotes(array) + " is an array, and one of its elements is written " + std::string(array) + "[0]");
        ReadSum();
        Finish("]");
    }

    /// Takes the symbol that has to follow a value.
    void Finish(std::string_view symbol, Colour colour = Magenta)
    {
        constexpr std::string_view kStructure = ";,()[]{}";
        if (!Sees(symbol) && !IsLineOver()) {
            if (!PeekWord().empty() || Sees("("))
                Fail("an operator is missing before " + Quote());
            if (Sees("="))
                Fail("\"=\" can't stand within a value; \"==\" compares two");
            if (kStructure.find(Rest().front()) == kStructure.npos)
                Fail(Quote() + " is no operator; there are + - * / % & | < <= > >= == and !=");
            if (Sees(")"))
                Fail("this \")\" closes nothing");
        }
        Expect(symbol, colour);
    }

    [[noreturn]] void FailForNoValue()
    {
        if (Sees("-") || Sees("+"))
            Fail("a sign can only stand before a number; write (0 - x) for the negative of x");
        if (Sees("&") || Sees("|") || Sees("="))
            Fail("one " + Quote() + " is enough");
        if (!SeesLetter())
            Fail("a value is missing before " + Quote());
        FailForUnknownName();
    }

    [[noreturn]] void FailForUnknownName()
    {
        const std::string_view name = PeekWord();
        FailIfForeign(name);
        if (IsKeyword(name))
            Fail(Quote() + " has to be followed by \"(\"");
        if (IsKeyword(ToLower(name)))
            Fail(Quote() + " has to be written in small letters");
        if (SeesBehindWord("("))
            Fail(Quote() + " is no function; there are sin1, cos1, tan1, log10, int, rndint, max and min");
        for (const auto* names : {&m_scalars, &m_arrays})
            for (const std::string_view declared : *names)
                if (ToLower(declared) == ToLower(name))
                    Fail(Quote() + " isn't declared, but " + InQuotes(declared) + " is");
        Fail(Quote() + " isn't declared; add a line at the top, such as float " + std::string(name) + ";");
    }

    void FailIfForeign(std::string_view word)
    {
        for (const auto& [foreign, reason] : kForeignWords)
            if (foreign == word)
                FailAt(PlaceOf(word), reason);
    }

    DspDeclarations m_declarations;
    DspTranslator* m_translator = nullptr;
    std::set<std::string_view> m_connectors, m_floats; ///< by their declarations
    std::set<std::string_view> m_scalars, m_arrays;    ///< by their use
    std::set<std::string_view> m_comparisons;          ///< the scalars that hold a comparison's result
    int m_depth = 0;
};

} // namespace

TextRemarks ReadDspCode(std::string_view text, const DspStart& start)
{
    return DspReader(text).Read(start);
}
