#include "asm/backend/registers.h"

#include <algorithm>
#include <utility>

namespace backend {

VectorRegisters::VectorRegisters(x86::Assembler& assembler, Value valueCount, int width, x86::Mem firstHome)
    : m_assembler(assembler), m_width(width), m_nextHome(firstHome), m_values(valueCount)
{
    m_holders.fill(kNoValue);
    m_nextHome.setSize(width * kVectorBytes);
}

x86::Vec VectorRegisters::Numbered(int number) const
{
    return m_width == 1 ? x86::Vec(x86::xmm(number)) : x86::Vec(x86::ymm(number));
}

// Homes

x86::Mem VectorRegisters::Home(Value value)
{
    if (m_values[value].home < 0) {
        m_values[value].home = EndOfHomes();
        m_nextHome.addOffset(m_nextHome.size());
    }
    x86::Mem home = m_nextHome;
    home.setOffset(m_values[value].home);
    return home;
}

void VectorRegisters::ShareHome(Value value, Value owner)
{
    m_values[value].home = Home(owner).offsetLo32();
    IsAtHome(value);
}

void VectorRegisters::Save(Value value)
{
    if (!std::exchange(m_values[value].isSaved, true))
        m_assembler.vmovaps(Home(value), Numbered(m_values[value].number));
}

// Registers

void VectorRegisters::Hold(Value value, int number)
{
    m_holders[number] = value;
    m_values[value].number = number;
}

void VectorRegisters::Drop(Value value)
{
    if (IsInRegister(value) && !IsResident(value))
        m_holders[std::exchange(m_values[value].number, -1)] = kNoValue;
}

int VectorRegisters::FreeRegister()
{
    if (const auto free = std::ranges::find(m_holders, kNoValue); free != m_holders.end())
        return free - m_holders.begin();

    const std::array operands = m_steps[m_step].operands;
    const Value leaving = std::ranges::max(m_holders, {}, [&](Value value) -> int64_t {
        constexpr int64_t kStepsThatAStoreCosts = 20;
        if (IsResident(value) || std::ranges::count(operands, value))
            return -1;
        return m_values[value].nextUse + (m_values[value].isSaved ? kStepsThatAStoreCosts : 0);
    });
    const int number = m_values[leaving].number;
    Save(leaving);
    Drop(leaving);
    return number;
}

void VectorRegisters::MakeResident(Value value)
{
    InRegister(value);
    m_values[value].isResident = true;
}

// Steps

void VectorRegisters::BeginList(std::span<const Step> steps)
{
    m_steps = steps;
    m_uses.resize(steps.size());
    for (int step = steps.size() - 1; step >= 0; --step) {
        const std::array operands = steps[step].operands;
        if (steps[step].HasResult())
            m_uses[step].first = m_values[steps[step].value].nextUse;
        for (size_t i = 0; i < operands.size(); ++i)
            if (operands[i] != kNoValue)
                m_uses[step].ofOperands[i] = m_values[operands[i]].nextUse;
        for (const Value operand : operands)
            if (operand != kNoValue)
                m_values[operand].nextUse = step;
    }
    m_step = -1;
}

void VectorRegisters::SendHomeWhatIsKept()
{
    for (const Value held : m_holders) {
        if (held != kNoValue && m_values[held].nextUse == kAfterwards && !IsResident(held)) {
            Save(held);
            Drop(held);
        }
    }
}

void VectorRegisters::BeginStep()
{
    ++m_step;
}

x86::Vec VectorRegisters::InRegister(Value value)
{
    if (!IsInRegister(value)) {
        Hold(value, FreeRegister());
        m_assembler.vmovaps(Numbered(m_values[value].number), Home(value));
    }
    return Numbered(m_values[value].number);
}

asmjit::Operand VectorRegisters::Anywhere(Value value)
{
    return IsInRegister(value) ? asmjit::Operand(InRegister(value)) : asmjit::Operand(Home(value));
}

void VectorRegisters::ReleaseOperands()
{
    const std::array operands = m_steps[m_step].operands;
    for (size_t i = 0; i < operands.size(); ++i)
        if (operands[i] != kNoValue && (m_values[operands[i]].nextUse = m_uses[m_step].ofOperands[i]) == kNever)
            Drop(operands[i]);
}

x86::Vec VectorRegisters::Result()
{
    ReleaseOperands();
    const int number = FreeRegister();
    Hold(m_steps[m_step].value, number);
    return Numbered(number);
}

void VectorRegisters::EndStep()
{
    ReleaseOperands();
    const Step& step = m_steps[m_step];
    if (step.HasResult() && (m_values[step.value].nextUse = m_uses[m_step].first) == kNever)
        Drop(step.value);
}

// Skipping

void VectorRegisters::BeginSkip()
{
    m_heldAtSkip.clear();
    for (const Value held : m_holders)
        if (held != kNoValue)
            m_heldAtSkip.emplace_back(held, m_values[held]);
}

/// Nothing that was made meanwhile is used any more, and all that was loaded is still at home.
void VectorRegisters::EndSkip()
{
    std::erase_if(m_heldAtSkip, [&](const auto& held) { return m_values[held.first].nextUse == kNever; });
    const auto stays = [&](Value value, const Whereabouts& then) { return m_values[value].number == then.number; };
    for (const Value held : m_holders)
        if (held != kNoValue && std::ranges::none_of(m_heldAtSkip, [&](const auto& then) {
                return then.first == held && stays(held, then.second);
            }))
            Drop(held);

    for (const auto& [value, then] : m_heldAtSkip) {
        if (!stays(value, then)) {
            Hold(value, then.number);
            m_assembler.vmovaps(Numbered(then.number), Home(value));
        }
        m_values[value].isSaved = then.isSaved;
    }
}

} // namespace backend
