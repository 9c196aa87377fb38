#pragma once

#include "asm/backend/order.h"

#include <asmjit/x86.h>

#include <climits>

namespace backend {

namespace x86 = asmjit::x86;

/// Where the values are while the emitter goes down a list of steps: in a vector register, in their home in the frame,
/// or in both. When the registers run out, the value that is needed last gives up its own.
class VectorRegisters {
public:
    static constexpr int kCount = 15; ///< the sixteenth is the emitter's

    VectorRegisters(x86::Assembler& assembler, Value valueCount, int width, x86::Mem firstHome);

    /// As wide as the loop.
    x86::Vec Numbered(int number) const;
    x86::Mem Home(Value value);
    int32_t EndOfHomes() const { return m_nextHome.offsetLo32(); }

    /// It lies in its home already, or in that of another.
    void IsAtHome(Value value) { m_values[value].isSaved = true; }
    void ShareHome(Value value, Value owner);
    /// It is wanted behind the next list.
    void Keep(Value value) { m_values[value].nextUse = kAfterwards; }

    /// Before a list is emitted: reads when each value is used.
    void BeginList(std::span<const Step> steps);
    /// Makes room of the registers whose values the list has no more use for.
    void SendHomeWhatIsKept();
    /// Gives a value a register for good.
    void MakeResident(Value value);
    bool IsResident(Value value) const { return m_values[value].isResident; }

    // A step asks for its operands, then for its result, which may be the register of an operand.
    void BeginStep();
    bool IsInRegister(Value value) const { return m_values[value].number >= 0; }
    x86::Vec InRegister(Value value);
    asmjit::Operand Anywhere(Value value);
    x86::Vec Result();
    void EndStep();

    /// Around steps that may be skipped: afterwards the registers are as the jump expects them.
    void BeginSkip();
    void EndSkip();

private:
    static constexpr int kNever = INT_MAX, kAfterwards = kNever - 1;

    struct Whereabouts {
        int number = -1;
        int32_t home = -1;
        int nextUse = kNever;
        bool isSaved = false, isResident = false;
    };

    struct Uses {
        std::array<int, 3> ofOperands; ///< the next ones
        int first;                     ///< of the result
    };

    int FreeRegister();
    void Hold(Value value, int number);
    void Drop(Value value);
    void Save(Value value);
    void ReleaseOperands();

    x86::Assembler& m_assembler;
    int m_width;
    x86::Mem m_nextHome;

    std::vector<Whereabouts> m_values;
    std::array<Value, kCount> m_holders;
    std::span<const Step> m_steps;
    std::vector<Uses> m_uses; ///< of each step
    int m_step = -1;
    std::vector<std::pair<Value, Whereabouts>> m_heldAtSkip;
};

} // namespace backend
