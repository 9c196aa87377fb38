#pragma once

#include "asm/backend/graph.h"

#include <asmjit/x86.h>

#include <climits>

namespace backend {

namespace x86 = asmjit::x86;

/// Where the values are while the emitter goes down a list of steps: in a vector register, in their home in the frame,
/// or in both. When the registers run out, the value that is needed last gives up its own.
class VectorRegisters {
public:
    static constexpr int kCount = 15; ///< the sixteenth is the emitter's

    VectorRegisters(x86::Assembler& assembler, const Graph& graph, int width, x86::Mem firstHome);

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
    void BeginList(std::span<const Value> steps);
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

    struct Step {
        Value value;
        std::array<int, 3> nextUseOfOperands;
        int firstUse;
    };

    int FreeRegister();
    void Hold(Value value, int number);
    void Drop(Value value);
    void Save(Value value);
    void ReleaseOperands();

    x86::Assembler& m_assembler;
    const Graph& m_graph;
    int m_width;
    x86::Mem m_nextHome;

    std::vector<Whereabouts> m_values;
    std::array<Value, kCount> m_holders;
    std::vector<Step> m_steps;
    int m_step = -1;
    std::vector<std::pair<Value, Whereabouts>> m_heldAtSkip;
};

} // namespace backend
