/// Every row of both tables against GNU objdump. What a row should read as is worked out from its statement alone,
/// never from its bytes.

#include "asm_fixtures.h"
#include "sample_statements.h"

#include "asm/backend/lifter.h"
#include "asm/backend/refusal.h"
#include "asm/code_buffer.h"
#include "asm/disassembler.h"
#include "asm/engine_dialect.h"
#include "asm/reading/grammar.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

#include <cstdio>
#include <map>
#include <regex>
#include <set>

namespace {

constexpr int kVariableOffset = 4800;
constexpr int kSamplesOfEachRow = 4;

// A statement and the bytes it assembles to. isPadding marks rows with a Register slot: their code
// has to consist of nops, so no instruction is compared for them.
struct Sample {
    std::string statement;
    Bytes code;
    bool isPadding;
};

// Works like std::regex_replace, but with a function that computes each replacement. The recursion
// goes on with the text behind the match, so replaced text isn't searched again. A pattern must
// not match empty text, or the recursion would never get shorter.
std::string Rewrite(const std::string& text, const std::regex& pattern,
                    const std::function<std::string(const std::smatch&)>& replacement)
{
    std::smatch match;
    if (!std::regex_search(text, match, pattern))
        return text;
    return match.prefix().str() + replacement(match) + Rewrite(match.suffix(), pattern, replacement);
}

/// One spelling for statements, our listing and objdump's: no blanks, decimal numbers, no operand size but an odd one.
std::string Plain(const std::string& instruction)
{
    // Only xmmword and dword sizes go; qword and word stay, as they tell instructions apart. The
    // blanks include the line ends of our own listing.
    static const std::regex kNoise(R"((xmmword|dword) ?ptr|[\s;]|\*1\b)"), kHex("0x[0-9a-f]+"),
        kLateIndex(R"((\+\d+)\+eax)");
    std::string text = std::regex_replace(ToLower(instruction), kNoise, "");
    // Hex numbers are read as signed 32 bits, so 0xfffffff9 becomes -7. This has to come before
    // the index is moved, because that pattern knows decimal digits only: [ebp+4800+eax] then
    // becomes [ebp+eax+4800].
    text = Rewrite(text, kHex, [](auto& m) { return std::to_string(int32_t(std::stoul(m[0], nullptr, 16))); });
    return std::regex_replace(text, kLateIndex, "+eax$1");
}

/// Where Intel's name for an instruction isn't ours.
std::string InIntelsWords(std::string text)
{
    // The patterns expect text that has been through Plain, without blanks. The closing $ on the
    // first two keeps them to instructions without operands.
    static const std::pair<std::regex, const char*> kNames[] = {{std::regex("^f(add|sub|mul)$"), "f$1pst(1),st"},
                                                                {std::regex("^fxch$"), "fxchst(1)"},
                                                                {std::regex("^d(fld|fstp)"), "$1qwordptr"},
                                                                {std::regex(R"(^fild\[eax)"), "fildwordptr[eax"},
                                                                {std::regex("^j(n?)z"), "j$1e"},
                                                                {std::regex("^jnl"), "jge"},
                                                                {std::regex("^jng"), "jle"}};
    // The predicate moves from the last operand into the name: cmppsxmm1,xmm2,2 becomes
    // cmplepsxmm1,xmm2.
    static const std::regex kCompare(R"(^cmpps(.*),(\d)$)");
    constexpr const char* kPredicates[] = {"eq", "lt", "le", "unord", "neq", "nlt", "nle", "ord"};

    for (const auto& [ours, intels] : kNames)
        text = std::regex_replace(text, ours, intels);
    return Rewrite(text, kCompare, [&](auto& m) { return Format("cmp%sps", kPredicates[std::stoi(m[2])]) + m.str(1); });
}

/// The statement with numbers in place of its names.
std::string Expected(const Sample& sample)
{
    // Names are replaced before Plain removes the blanks, as the v in "fldv" would no longer stand
    // at a word boundary. A lane is four bytes wide, so v[2] becomes [ebp+4808], and v[eax]
    // becomes [ebp+eax+4800].
    static const std::regex kVariable(R"(\bv\b(\[(\d|eax)\])?)"), kTable("(table_)?(sine|saw|triangle)(tooth)?");
    std::string text = Rewrite(sample.statement, kVariable, [](auto& m) {
        return m[2] == "eax" ? Format("[ebp+eax+%d]", kVariableOffset)
                             : Format("[ebp+%d]", kVariableOffset + 4 * LeadingInt(m.str(2)));
    });
    text = Rewrite(text, kTable, [](auto& m) {
        using enum SharedTable;
        return std::to_string(TableAddress(m[2] == "sine" ? Sine : m[2] == "saw" ? Sawtooth : Triangle));
    });
    // The label stands right before the statement, and a conditional jump with a 32-bit distance
    // is 6 bytes long. Distances count from the end of the jump, so a jump to its own start is -6.
    return InIntelsWords(Plain(ReplaceAll(text, StatementWriter::kLabel, "-6")));
}

/// The instructions by their offsets, jumps made relative again.
std::map<int, std::string> Objdump(ByteSpan code)
{
    const ScratchFolder folder;
    WriteFile(folder / "code", code);
    // The file holds bare code without headers, so format and processor have to be given. Leaving
    // out the raw bytes puts the instruction directly behind the offset and the tab.
    const std::string command = "objdump -D -b binary -m i386 -M intel --no-show-raw-insn " + folder / "code";
    const std::unique_ptr<FILE, int (*)(FILE*)> output(popen(command.c_str(), "r"), pclose);

    std::map<int, std::string> instructions;
    for (char line[200]; std::fgets(line, sizeof line, output.get());) {
        unsigned offset = 0, target = 0;
        char text[100], condition[4];
        // Headings and blank lines don't have the form of an offset, a colon and a tab, and are
        // skipped.
        if (std::sscanf(line, " %x:\t%99[^\n]", &offset, text) != 2)
            continue;
        const bool isJump = std::sscanf(text, "j%3s %x", condition, &target) == 2;
        // objdump prints the target as an address. A jump at 0x40 to 0x40 gives 0x40 - 0x40 - 6,
        // which wraps as unsigned and becomes -6 through the cast.
        instructions[offset] = isJump ? Format("j%s%d", condition, int(target - offset - 6)) : Plain(text);
    }
    return instructions;
}

/// Statements that the grammar takes for this very row: so no row is hidden by those above it.
template <class Assemble>
std::vector<Sample> SamplesOf(std::span<const Form> forms, Assemble assemble)
{
    const Grammar grammar(forms);
    // The fixed seed makes each run test the same statements.
    StatementWriter writer(1);
    std::vector<Sample> samples;
    for (const Form& form : forms) {
        int found = 0;
        // Chance operands can make a statement read as another row, so several attempts are
        // allowed for each sample. Rows of size 0 have no code to compare and are left out.
        for (int attempt = 0; attempt < 100 && found < kSamplesOfEachRow && form.Size() > 0; ++attempt) {
            const std::string text = writer.Write(form);
            const Reading reading = grammar.Read(text, Comments::NotAllowed);
            // Rows are told apart by address, which relies on the grammar pointing into the same
            // forms that this loop walks.
            if (reading.statements.size() == 1 && reading.statements[0].form == &form) {
                samples.push_back({text, assemble(text), form.Has(Slot::Register)});
                ++found;
            }
        }
        EXPECT_TRUE(found > 0 || form.Size() == 0) << form.Statement() << " is never taken";
    }
    return samples;
}

void ExpectAllToReadAsNamed(const std::vector<Sample>& samples)
{
    Bytes all;
    for (const Sample& sample : samples)
        all.insert(all.end(), sample.code.begin(), sample.code.end());
    // One run of objdump serves all samples. Each sample is then found by the sum of the code
    // sizes before it, so a wrongly encoded instruction can also upset the comparisons after it.
    std::map<int, std::string> theirs = Objdump(all);
    ASSERT_FALSE(theirs.empty()) << "objdump didn't run";

    int offset = 0;
    for (const Sample& sample : samples) {
        SCOPED_TRACE(sample.statement);
        if (sample.isPadding) {
            EXPECT_THAT(sample.code, testing::Each(kNop));
        } else {
            // An offset at which objdump starts no instruction yields an empty string here, and so
            // a failure that names the statement.
            EXPECT_EQ(theirs[offset], Expected(sample));
            int length = 0;
            EXPECT_EQ(InIntelsWords(Plain(DisassembleInstruction(sample.code, length))), theirs[offset]);
            EXPECT_EQ(length, std::ssize(sample.code));
        }
        offset += sample.code.size();
    }
}

std::vector<Sample> SamplesOfTheAssemblerLanguage()
{
    return SamplesOf(AssemblerForms(), [](const std::string& statement) {
        // The prelude declares the one variable and sets the one label that StatementWriter uses.
        // It adds no bytes of its own, so stage 1 holds just the statement's code.
        const auto code = Assembled("float v=0; there: " + statement);
        code->PatchVar("v", kVariableOffset);
        return Bytes(code->Stage(kStage1).begin(), code->Stage(kStage1).end());
    });
}

TEST(Forms, OfTheAssemblerLanguageReadAsNamed)
{
    ExpectAllToReadAsNamed(SamplesOfTheAssemblerLanguage());
}

/// Without a rule in the back end, the sections that have the instruction stay plain, and so are slow.
TEST(Forms, OfTheAssemblerLanguageAreTranslatedButForThese)
{
    // Collects the first word of each refused statement. The set merges the samples of a row and
    // sorts the words, hence the alphabetical order below.
    std::set<std::string> plain;
    for (const Sample& sample : SamplesOfTheAssemblerLanguage()) {
        Bytes code = sample.code;
        code.push_back(0xC3); // ret
        try {
            backend::Lift({.functions = {{.code = code}}});
        } catch (const backend::Refusal& refusal) {
            // Refusals for other reasons don't count here. The comparison is with the full
            // message, so a change to its wording has to be made here as well.
            if (std::string_view(refusal.what()) == "has an instruction that only plain code can run")
                plain.insert(sample.statement.substr(0, sample.statement.find_first_of(" ;")));
        }
    }
    EXPECT_THAT(plain, testing::ElementsAre("call", "fptan", "fsincos", "rdtsc"));
}

TEST(Forms, OfTheEngineDialectReadAsNamed)
{
    ExpectAllToReadAsNamed(SamplesOf(EngineForms(), [](const std::string& statement) {
        // Measured first, so that the buffer has exactly the room that the statement needs.
        Bytes code(MeasureAssembly(statement));
        CodeBuffer buffer(code);
        AssembleText(statement, {{"v", kVariableOffset}}, buffer);
        return code;
    }));
}

} // namespace
