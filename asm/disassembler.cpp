/*
 * Turns machine code back into text, for listings and for a terminal. DisassembleInstruction
 * decodes one instruction and fills in the listing of its form; the two listings call it in a loop
 * and differ in what they do when it answers an empty line. DisassembleCode stops there, while
 * ListWithBytes steps over a byte and goes on. The hex dump decodes nothing.
 */
#include "asm/disassembler.h"

#include "asm/forms/decoder.h"
#include "platform/text/text.h"

namespace {

// The capitals that stand for operands in a form's listing; any other character has no value and
// is copied as it is. A listing therefore can't use one of these letters literally. B shows the
// byte with its sign, so FF reads -1, and a scale shift of 2 reads 4.
std::optional<int> ValueOf(char capital, const Operands& operands)
{
    switch (capital) {
    case 'X': return operands.x;
    case 'Y': return operands.y;
    case 'K': return operands.digit;
    case 'S': return 1 << operands.scaleShift;
    case 'I': return operands.immediate;
    case 'B': return static_cast<int8_t>(operands.immediate);
    case 'O': return operands.displacement;
    default: return std::nullopt;
    }
}

// With x = 1 and y = 2, "addps xmmX,xmmY" becomes "addps xmm1,xmm2". The line end makes each known
// instruction a line that isn't empty, which the callers rely on.
std::string LineOf(const Form& form, const Operands& operands)
{
    std::string line;
    for (const char character : form.Listing()) {
        if (const auto value = ValueOf(character, operands))
            line += std::to_string(*value);
        else
            line += character;
    }
    return line + "\r\n";
}

} // namespace

std::string DisassembleInstruction(ByteSpan code, int& position)
{
    // The end of the code also gives an empty line, and that is what ends the loop of
    // DisassembleCode.
    if (position < 0 || position >= std::ssize(code))
        return {};
    const std::optional<Instruction> instruction = DecodeInstruction(code.subspan(position));
    if (!instruction)
        return {};
    // Moves only after a success, so a caller that gets an empty line still has the position of
    // the unknown byte.
    position += instruction->form->Size();
    return LineOf(*instruction->form, instruction->operands);
}

std::string DisassembleCode(ByteSpan code)
{
    constexpr int kMaxLines = 400;
    std::string listing;
    for (int position = 0, lines = 0; lines < kMaxLines; ++lines) {
        const std::string line = DisassembleInstruction(code, position);
        if (line.empty())
            break;
        listing += line;
    }
    return listing;
}

std::string HexDumpCode(ByteSpan code)
{
    constexpr size_t kBytesInLine = 8;
    std::string dump;
    // Each group begins with a line break and its offset, the first one too, so the dump starts
    // with an empty line. The digits of a group follow each other without blanks.
    for (size_t i = 0; i < code.size(); ++i)
        dump += (i % kBytesInLine == 0 ? Format("\n%zu--", i) : "") + Format("%.2x", code[i]);
    return dump;
}

std::string ListWithBytes(ByteSpan code)
{
    std::string listing;
    for (int position = 0; position < std::ssize(code);) {
        const int start = position;
        // Trimming takes off the CR LF, as this listing ends its lines itself.
        std::string line(TrimRight(DisassembleInstruction(code, position)));
        // The position must move here, or an unknown byte would keep the loop going for ever.
        if (line.empty())
            line = code[position++] == kNop ? "nop" : "?";

        std::string bytes;
        for (const uint8_t byte : code.subspan(start, position - start))
            bytes += Format("%02X ", byte);
        // Eight bytes take 24 characters and fit the column; a longer instruction pushes its text
        // to the right.
        listing += Format("%6d  %-25s %s\n", start, bytes.c_str(), line.c_str());
    }
    return listing;
}
