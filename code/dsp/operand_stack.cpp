#include "code/dsp/operand_stack.h"

#include "code/dsp/listing.h"
#include "code/dsp/variables.h"

#include <algorithm>
#include <bit>

void DspOperandStack::Push(DspOperand operand)
{
    if (operand.IsRegister())
        Take(operand);
    m_operands.push_back(std::move(operand));
}

void DspOperandStack::ReplaceTop(DspOperand result)
{
    Pop();
    Push(std::move(result));
}

void DspOperandStack::ReplaceTwo(DspOperand result)
{
    if (result.xmm == UnderTop().xmm)
        return PopAndRelease();
    Pop();
    ReplaceTop(std::move(result));
}

void DspOperandStack::PopAndRelease()
{
    m_taken.reset(Top().xmm);
    Pop();
}

void DspOperandStack::Clear()
{
    m_operands.clear();
    m_taken.reset();
}

DspOperand DspOperandStack::FreeRegister()
{
    if (m_taken.all())
        ReclaimRegisters();
    if (m_taken.all())
        SpillDeepestRegister();
    return DspOperand::Register(std::countr_one(m_taken.to_ulong()));
}

void DspOperandStack::ReclaimRegisters()
{
    m_taken.reset();
    for (const DspOperand& operand : m_operands)
        if (operand.IsRegister())
            Take(operand);
}

/// With eight registers on the stack, the deepest cannot belong to the operation that is asking.
void DspOperandStack::SpillDeepestRegister()
{
    const auto deepest = std::ranges::find_if(m_operands, &DspOperand::IsRegister);
    const std::string& slot = m_variables.SpillSlot(deepest - m_operands.begin());
    m_listing.Emit("movaps", {slot, deepest->text});
    m_taken.reset(deepest->xmm);
    *deepest = {.text = slot, .isComputed = true};
}
