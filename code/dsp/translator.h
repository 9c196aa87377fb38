#pragma once

#include "code/dsp/listing.h"
#include "code/dsp/operand_stack.h"
#include "code/dsp/variables.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

/// The back end of the DSP code compiler. It takes a program a step at a time, operands before their operators, and
/// writes each step's assembler lines at once.
class DspTranslator {
public:
    explicit DspTranslator(DspVariables& variables);

    /// Whether a hop of so many samples repeats. Any other runs on the first sample only.
    static bool CanHop(int period);

    // The steps: each takes the word of the text that it is about.

    void PushNumber(std::string_view number);
    void PushScalar(std::string_view name);
    void ReadElement(std::string_view arrayName);
    void ApplyOperator(std::string_view symbol);
    void CallFunction(std::string_view name);

    void Assign(std::string_view scalarName);
    void SelectElement(std::string_view arrayName);
    void AssignElement(std::string_view arrayName);

    void BeginStage(std::string_view number);
    void EndStage(std::string_view keyword);
    void BeginHop(std::string_view period);
    void EndHop(std::string_view keyword);
    void BeginLoop(std::string_view count);
    void EndLoop(std::string_view keyword);

    std::string CodeText();
    /// The first loop that takes longer than a user could wait, empty if there is none.
    std::string_view EndlessLoop() const { return m_endlessLoop; }

private:
    using Scratch = DspVariables::Scratch;
    using LaneCode = void (DspTranslator::*)(const std::string& lane);
    enum class Phase { Sine, Cosine };

    // Operators and functions
    void Combine(std::string_view mnemonic, std::string_view predicate);
    void Remainder();
    void Extreme(std::string_view mnemonic);
    void Wave(Phase phase);
    void Tangent();
    void LaneFunction(LaneCode code);
    void Integer();
    void LoadTableIndex(const DspOperand& target, const DspOperand& turns, Phase phase);
    void ThroughLanes(const DspOperand& source, LaneCode code, const DspOperand& target);

    void SineLane(const std::string& lane);
    void LogLane(const std::string& lane);
    void RoundLane(const std::string& lane);
    void IntegerLane(const std::string& lane);
    std::string SineTableOperand();

    void SwitchTo(int stage);

    // Arrays
    void StoreIndex(const DspOperand& scratch, const DspVariables::Array& array);
    void KeepSelectedIndex();
    void LoadElementOffset(const std::string& index, int lane);

    void Emit(std::string_view mnemonic, std::initializer_list<std::string_view> operands = {});
    void Move(std::string_view to, std::string_view from) { Emit("movaps", {to, from}); }

    DspVariables& m_variables;
    DspListing m_code;
    DspOperandStack m_operands;

    const DspVariables::Array* m_selectedArray = nullptr; ///< The target of the array assignment under way.
    Scratch m_selectedIndex = Scratch::ArrayIndex;        ///< Where the index into it is held.

    int m_stage = 1;
    int m_hopPeriod = 0;
    int m_hopLabelCount = 0;
    int m_loopCount = 0;
    int m_loopLabelCount = 0;
    DspListing m_codeBeforeLoop;
    std::array<int64_t, 2> m_loopWork = {}; ///< instructions at the start, and for each sample
    std::string_view m_endlessLoop;

    int m_sineReferenceCount = 0;
    std::array<bool, 2> m_needsSineAddress = {}; ///< In stage 0, and in the stages that run on every sample.
};
