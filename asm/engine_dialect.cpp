/*
 * Assembles the short texts that the engine writes around components, and answers questions about
 * them: their size, their floats, their colours and their listing. All of these go through one
 * reading of the text by the grammar of the engine's forms. AssembleText is the centre: it
 * replaces names with offsets and lets each form encode itself, and the measuring, the listing and
 * the fixed snippets at the end call it.
 */
#include "asm/engine_dialect.h"

#include "asm/code_buffer.h"
#include "asm/disassembler.h"
#include "asm/reading/grammar.h"
#include "asm/units/var.h"
#include "platform/messages.h"
#include "platform/text/text.h"

#include <algorithm>

namespace {

// If a name is listed twice, the first one counts.
int32_t OffsetOfName(std::string_view name, const std::vector<NamedOffset>& names)
{
    const auto found = std::ranges::find(names, name, &NamedOffset::name);
    return found == names.end() ? CVar::kUnplaced : found->offset;
}

Reading ReadText(std::string_view text)
{
    // Built at the first call and kept, since the forms don't change and texts are read often.
    static const Grammar grammar(EngineForms());
    return grammar.Read(text, Comments::NotAllowed);
}

// The letters are those of a form's colour column. Lime under a capital G is given only to a name
// that is listed, under a small g without condition; a token with another letter stays uncoloured.
std::optional<CodeColour> ColourOf(char letter, bool isKnown)
{
    using enum CodeColour;
    switch (letter) {
    case 'M': return Magenta;
    case 'B': return Blue;
    case 'Y': return Yellow;
    case 'W': return White;
    case 'g': return Lime;
    case 'G': return isKnown ? std::optional(Lime) : std::nullopt;
    default: return std::nullopt;
    }
}

} // namespace

std::optional<TextStop> AssembleText(std::string_view text, const std::vector<NamedOffset>& names, CodeBuffer& buffer)
{
    const Reading reading = ReadText(text);
    for (const Statement& statement : reading.statements) {
        // A copy, because the offset is written into it and the reading is constant.
        Operands operands = statement.operands;
        // An index counts lanes: name[2] is the offset of the name plus two times kLaneBytes. An
        // unlisted name is encoded all the same, with the offset for unplaced variables.
        if (statement.form->Has(Slot::EngineName))
            operands.displacement = OffsetOfName(operands.name, names) + operands.digit * kLaneBytes;
        statement.form->Encode(operands, buffer);
    }
    // The statements before the stop are in the buffer already, so the mark is what keeps a
    // cut-off text from counting as complete.
    if (reading.stop)
        buffer.MarkIncomplete();
    return reading.stop;
}

std::vector<CALDecFloat> CollectAssemblyFloats(std::string_view text)
{
    std::vector<CALDecFloat> floats;
    // The loop binds to a member of the temporary Reading, which keeps the whole of it alive until
    // the loop ends. The name is copied into a string of its own for the result.
    for (const Statement& statement : ReadText(text).statements)
        if (statement.form->GetRole() == Role::Float)
            floats.push_back({std::string(statement.operands.name), statement.operands.firstReal});
    return floats;
}

std::vector<CFormat> GetAssemblyFormats(std::string_view text, const std::vector<NamedOffset>& names)
{
    const Reading reading = ReadText(text);
    std::vector<CFormat> formats;
    for (const Statement& statement : reading.statements) {
        // Asked once for a statement, as its operands hold a single name.
        const bool isKnown = std::ranges::count(names, statement.operands.name, &NamedOffset::name) > 0;
        for (int token = 0; token < statement.lexemeCount; ++token) {
            const Lexeme& lexeme = reading.LexemesOf(statement)[token];
            // The colour column has to have a letter for each lexeme of the statement, in the same
            // order, because it is indexed by the lexeme's number.
            if (const auto colour = ColourOf(statement.form->Colours()[token], isKnown))
                formats.push_back({lexeme.begin, lexeme.end, *colour});
        }
    }
    return formats;
}

// Measures first, so that the memory is exactly as large as the code. A text that stops is listed
// up to there, since the answer of AssembleText is ignored and only the bytes are shown.
void ShowAssemblyListing(std::string_view text, const std::vector<NamedOffset>& names)
{
    Bytes memory(MeasureAssembly(text));
    CodeBuffer buffer(memory);
    AssembleText(text, names, buffer);
    ShowMessage(DisassembleCode(buffer.Bytes()));
}

// Assembles into a buffer without memory, which merely counts. No names are passed, so this relies
// on an offset taking as many bytes whatever its value. A text that stops is measured up to there.
int32_t MeasureAssembly(std::string_view text)
{
    CodeBuffer counter;
    AssembleText(text, {}, counter);
    return counter.Size();
}

// Both offsets must give addresses that are multiples of 16, as movaps faults on others. What xmm0
// held before is lost.
void AssembleCopy(int32_t fromOffset, int32_t toOffset, CodeBuffer& buffer)
{
    AssembleText("movaps xmm0,from; movaps to,xmm0;", {{"from", fromOffset}, {"to", toOffset}}, buffer);
}

// The data block comes in EDI. The caller's EBP is saved on the stack, so the code in between must
// leave the stack as it found it.
void AssemblePrologue(CodeBuffer& buffer)
{
    AssembleText("push ebp; mov ebp,edi;", {}, buffer);
}

// Pops the EBP that the prologue pushed. If the code between had left anything on the stack, EBP
// would get that and ret would jump to a wrong address.
void AssembleEpilogue(CodeBuffer& buffer)
{
    AssembleText("pop ebp; ret;", {}, buffer);
}
