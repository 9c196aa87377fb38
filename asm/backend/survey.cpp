#include "asm/backend/survey.h"

#include "asm/forms/form.h"
#include "asm/units/var.h"

namespace backend {

namespace {

using Kind = Operand::Kind;
using RegisterExtents = std::array<Extent, kRegisterCount>;

/// What a statement leaves in the register that is its first operand.
Extent ResultOf(const Statement& statement, const RegisterExtents& registers)
{
    const Operand& second = statement.second;
    const Extent target = registers[statement.first.base];
    const Extent source = second.Is(Kind::Immediate)                       ? Extent{second.number, second.number}
                          : second.Is(Kind::Register)                      ? registers[second.base]
                          : second.Is(Kind::Memory) && second.base != kEbp ? kPointedTo
                                                                           : kAnywhere;
    if (statement.mnemonic == "mov")
        return source;
    if (statement.mnemonic == "add")
        return target + source;
    if (statement.mnemonic == "and")
        return MaskedBy(source);
    return statement.mnemonic == "shl" ? target << (second.number & 31) : kAnywhere;
}

} // namespace

std::vector<Extent> OutsideWrites(std::span<const Statement> function)
{
    std::vector<bool> isJumpedTo(function.size());
    for (const Statement& statement : function)
        if (statement.first.Is(Kind::Jump))
            isJumpedTo[statement.first.number] = true;

    std::vector<Extent> writes;
    RegisterExtents registers;
    for (size_t i = 0; i < function.size(); ++i) {
        const Statement& statement = function[i];
        const Operand& first = statement.first;
        if (i == 0 || isJumpedTo[i] || statement.mnemonic == "call" || statement.mnemonic == "rdtsc")
            registers.fill(kAnywhere);
        if (!WritesFirstOperand(statement.mnemonic))
            continue;

        if (first.Is(Kind::Memory) && first.base != kEbp) {
            const int bytes = statement.second.Is(Kind::Xmm) ? kVectorBytes : kLaneBytes;
            writes.push_back(registers[first.base] + Extent{first.number, int64_t{first.number} + bytes - 1});
        } else if ((first.Is(kEbp) || first.Is(kEdi)) && statement.second.Is(Kind::Memory)) {
            writes.push_back(kAnywhere); // it has a block of its own choosing
        } else if (first.Is(Kind::Register)) {
            registers[first.base] = ResultOf(statement, registers);
        }
    }
    return writes;
}

bool RunsInStep(std::span<const Statement> function, Extent bytes)
{
    int savedCounters = 0;
    for (const Statement& statement : function) {
        const Operand& first = statement.first;
        if (bytes.Holds({statement.position, statement.position}))
            continue;
        if (first.Is(Kind::Jump)) {
            const auto [from, to] = std::minmax(statement.position, function[first.number].position);
            if (from <= bytes.first && to > bytes.first)
                return false;
        }
        if (statement.position > bytes.last)
            continue;

        if (first.Is(kEcx) && (statement.mnemonic == "push" || statement.mnemonic == "pop"))
            savedCounters += statement.mnemonic == "push" ? 1 : -1;
        else if (first.Is(kEcx) && savedCounters == 0)
            return false;
        if (statement.mnemonic == "ret" || savedCounters < 0)
            return false;
    }
    return savedCounters == 0;
}

} // namespace backend
