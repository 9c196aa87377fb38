/*
 * Recognises the instruction at the start of some bytes by trying the rows of the form tables. The
 * rows are sorted once by their first byte, so a lookup tries only those that can match.
 */
#include "asm/decoder.h"

namespace {

using FormsByFirstByte = std::array<std::vector<const Form*>, 256>;

// Keeps pointers to the rows, so the tables must live as long as the program. Rows without a
// listing, such as the padding of NOPs, are left out and so never recognised. Within a first byte
// the order of the tables remains, the assembler language first.
FormsByFirstByte SortForms()
{
    FormsByFirstByte sorted;
    for (const std::span<const Form> table : {AssemblerForms(), EngineForms(), OtherForms()})
        for (const Form& form : table)
            if (!form.Listing().empty())
                sorted[form.FirstByte()].push_back(&form);
    return sorted;
}

} // namespace

// The first row that accepts the bytes wins, so where two rows share an encoding the earlier one
// gives the listing. Empty input gives nothing.
std::optional<Instruction> DecodeInstruction(ByteSpan code)
{
    static const FormsByFirstByte forms = SortForms();
    if (!code.empty())
        for (const Form* form : forms[code.front()])
            if (const auto operands = form->Decode(code))
                return Instruction{form, *operands};
    return std::nullopt;
}
