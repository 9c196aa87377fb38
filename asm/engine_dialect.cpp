#include "asm/engine_dialect.h"

#include "asm/code_buffer.h"
#include "asm/reading/grammar.h"
#include "asm/units/var.h"

#include <algorithm>

namespace {

int32_t OffsetOfName(std::string_view name, const std::vector<NamedOffset>& names)
{
    const auto found = std::ranges::find(names, name, &NamedOffset::name);
    return found == names.end() ? CVar::kUnplaced : found->offset;
}

} // namespace

std::optional<TextStop> AssembleText(std::string_view text, const std::vector<NamedOffset>& names, CodeBuffer& buffer)
{
    static const Grammar grammar(EngineForms());
    const Reading reading = grammar.Read(text, Comments::NotAllowed);
    for (const Statement& statement : reading.statements) {
        Operands operands = statement.operands;
        if (statement.form->Has(Slot::EngineName))
            operands.displacement = OffsetOfName(operands.name, names) + operands.digit * kLaneBytes;
        statement.form->Encode(operands, buffer);
    }
    if (reading.stop)
        buffer.MarkIncomplete();
    return reading.stop;
}

int32_t MeasureAssembly(std::string_view text)
{
    CodeBuffer counter;
    AssembleText(text, {}, counter);
    return counter.Size();
}

void AssembleCopy(int32_t fromOffset, int32_t toOffset, CodeBuffer& buffer)
{
    AssembleText("movaps xmm0,from; movaps to,xmm0;", {{"from", fromOffset}, {"to", toOffset}}, buffer);
}

void AssemblePrologue(CodeBuffer& buffer)
{
    AssembleText("push ebp; mov ebp,edi;", {}, buffer);
}

void AssembleEpilogue(CodeBuffer& buffer)
{
    AssembleText("pop ebp; ret;", {}, buffer);
}
