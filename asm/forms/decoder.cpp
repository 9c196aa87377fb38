#include "asm/forms/decoder.h"

#include "asm/code_buffer.h"

namespace {

/// The first byte; of an SSE instruction, the one behind its escape. No form adds an operand into it.
uint8_t OpcodeOf(ByteSpan code)
{
    constexpr uint8_t kEscape = 0x0F;
    const bool hasPrefix = code.size() > 1 && (code[0] == 0x66 || code[0] == 0xF2 || code[0] == 0xF3);
    code = code.subspan(hasPrefix);
    return code.empty() ? 0 : code[code.size() > 1 && code[0] == kEscape];
}

uint8_t OpcodeOf(const Form& form)
{
    Bytes code(form.Size());
    CodeBuffer buffer(code);
    form.Encode({}, buffer);
    return OpcodeOf(code);
}

using FormsByOpcode = std::array<std::vector<const Form*>, 256>;

FormsByOpcode SortForms()
{
    FormsByOpcode sorted;
    for (const std::span<const Form> table : {AssemblerForms(), EngineForms(), OtherForms()})
        for (const Form& form : table)
            if (!form.Listing().empty())
                sorted[OpcodeOf(form)].push_back(&form);
    return sorted;
}

} // namespace

std::optional<Instruction> DecodeInstruction(ByteSpan code)
{
    static const FormsByOpcode forms = SortForms();
    for (const Form* form : forms[OpcodeOf(code)])
        if (const auto operands = form->Decode(code))
            return Instruction{form, *operands};
    return std::nullopt;
}
