/*
 * Feeds random and damaged texts to both assemblers and damaged records to the loader. Texts are
 * built from the same form tables that the assemblers use, mixed with extra pieces and then partly
 * garbled. Each test has its own fixed seed, and a failed assertion on a text prints that text.
 * Two tests also count outcomes, so that they fail if the random input no longer reaches both good
 * and bad cases.
 */
#include "asm_fixtures.h"
#include "sample_statements.h"

#include "asm/code_buffer.h"
#include "asm/engine_dialect.h"
#include "asm/reading/grammar.h"
#include "asm/units/code_check.h"
#include "platform/files/archive.h"

namespace {

constexpr int kTexts = 3000;

/// Up to forty statements; every second text is then damaged in a few places.
std::string RandomText(std::span<const Form> forms, std::span<const char* const> extras, StatementWriter& writer)
{
    std::string text;
    // Four picks in five come from the forms, the others from the extras.
    for (int count = writer.Below(40); count > 0; --count)
        text += writer.Below(5) ? writer.Write(forms[writer.Below(forms.size())]) : extras[writer.Below(extras.size())];

    // The product is 0 for five of the eight pairs of draws, otherwise 1 to 3. Each round takes
    // out up to three characters and puts in one random byte or none. An empty text has to end the
    // loop, since Below(0) would divide by zero.
    for (int damage = writer.Below(2) * writer.Below(4); damage > 0 && !text.empty(); --damage)
        text.replace(writer.Below(text.size()), writer.Below(4), writer.Below(2), static_cast<char>(writer.Below(256)));
    return text;
}

std::string RandomAsmText(StatementWriter& writer)
{
    // The extras add what the forms alone don't give: changes of stage, a label that may be set
    // more than once, a jump to a label that none of the pieces sets, comments and a table
    // variable.
    constexpr const char* kExtras[] = {"stage 0;", "stage1;", "stage 1;", "stage 2;",  "stage 3;",   "there:",
                                       "jz lost;", "\r\n",    "/* ; */",  "// ret;\n", "int t=sine;"};
    return RandomText(AssemblerForms(), kExtras, writer);
}

bool MayBeRefusedByItself(const Statement& statement)
{
    // The comparison is with the row as the form table spells it, so a row that is respelt there
    // has to be respelt here.
    const std::string_view row = statement.form->Statement();
    return row == "call eax;" || row == "ret;" || row == "jnz O;" || row.starts_with("push") || row.starts_with("pop");
}

TEST(Fuzz, BothPassesComeToTheSameSizes)
{
    StatementWriter writer(2);
    int stopped = 0;
    for (int round = 0; round < kTexts; ++round) {
        const std::string text = RandomAsmText(writer);
        const AsmSizes sizes = MeasureAsmCode(text);
        const auto [code, stop] = AssembleAsmCode(text);
        // This holds for texts that stop halfway too: both passes have to give up at the same
        // place.
        for (int stage = 0; stage < kStageCount; ++stage)
            ASSERT_EQ(std::ssize(code->Stage(stage)), sizes.stages[stage]) << text;
        stopped += stop.has_value();

        // A label or a reference that is off by a byte no longer fits an instruction, and the check sees that.
        if (std::ranges::none_of(ReadAsmText(text).statements, MayBeRefusedByItself)) {
            ASSERT_EQ(CheckStoredCode(*code), std::nullopt) << text;
        }
    }
    // Between 300 and 2700 of the 3000 texts must stop, which keeps finished and stopped texts
    // both well covered.
    EXPECT_THAT(stopped, testing::AllOf(testing::Gt(kTexts / 10), testing::Lt(kTexts * 9 / 10)));
}

TEST(Fuzz, TheEngineDialectStaysInsideItsBuffer)
{
    constexpr const char* kExtras[] = {" ", "\r\n"};
    StatementWriter writer(3);
    for (int round = 0; round < kTexts; ++round) {
        const std::string text = RandomText(EngineForms(), kExtras, writer);
        // The capacity is 0 to 149 bytes, so some texts fit and others don't. The memory behind it
        // belongs to the test and shows stray writes by a lost 0xEE.
        const int capacity = writer.Below(150);
        Bytes memory(400, 0xEE);
        CodeBuffer buffer({memory.begin(), memory.begin() + capacity});
        AssembleText(text, {{"v", 16}}, buffer);
        ASSERT_EQ(buffer.Size(), MeasureAssembly(text)) << text;
        ASSERT_EQ(std::count(memory.begin() + capacity, memory.end(), 0xEE), 400 - capacity) << text;
    }
}

/// What matters here is what the sanitizers see.
TEST(Fuzz, ADamagedRecordIsRefusedOrSafeToPatch)
{
    StatementWriter writer(4);
    int refused = 0;
    for (int round = 0; round < kTexts; ++round) {
        ArchiveWriter archive;
        AssembleAsmCode(RandomAsmText(writer)).code->Save(archive);
        Bytes record = archive.Written();
        record[writer.Below(record.size())] = writer.Below(256);

        CCode code;
        try {
            ArchiveReader reader(record);
            code.Load(reader, 104);
        } catch (const ArchiveError&) {
            ++refused;
        }
        // Runs after a refused load as well: a CCode that was only partly loaded still has to bear
        // being checked and patched.
        CheckStoredCode(code);
        for (const auto& var : code.Vars())
            code.PatchVar(*var, 4192);
    }
    EXPECT_THAT(refused, testing::AllOf(testing::Gt(0), testing::Lt(kTexts)));
}

} // namespace
