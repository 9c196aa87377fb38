#pragma once

#include <bitset>
#include <string>
#include <vector>

class DspListing;
class DspVariables;

/// Where a value lies while its statement is being translated: in an SSE register or in a variable.
struct DspOperand {
    static constexpr int kInMemory = -1;

    std::string text;
    int xmm = kInMemory;
    bool isComputed = false; ///< The result of an operation, even after it was spilled.

    bool IsRegister() const { return xmm != kInMemory; }
    static DspOperand Register(int xmm) { return {"xmm" + std::to_string(xmm), xmm, true}; }
};

/// The operands of the statement being translated, and the eight SSE registers that they compete for.
class DspOperandStack {
public:
    DspOperandStack(DspListing& listing, DspVariables& variables) : m_listing(listing), m_variables(variables) {}

    const DspOperand& Top() const { return m_operands.back(); }
    const DspOperand& UnderTop() const { return m_operands[m_operands.size() - 2]; }

    void Push(DspOperand operand);
    void ReplaceTop(DspOperand result);
    /// If the result lies in the lower operand's register, the upper one's is released.
    void ReplaceTwo(DspOperand result);
    /// The operand's register stays taken until it is released or the registers run short.
    void Pop() { m_operands.pop_back(); }
    void PopAndRelease();
    void Clear();

    /// The lowest free register, which stays free until it is pushed or taken. Never fails: when all eight hold
    /// operands, the one that will be needed last moves into a variable.
    DspOperand FreeRegister();
    void Take(const DspOperand& operand) { m_taken.set(operand.xmm); }

private:
    static constexpr int kRegisterCount = 8;

    void ReclaimRegisters();
    void SpillDeepestRegister();

    DspListing& m_listing;
    DspVariables& m_variables;
    std::vector<DspOperand> m_operands;
    std::bitset<kRegisterCount> m_taken;
};
