#pragma once

#include "asm/running/loop_watch.h"
#include "asm/units/code.h"
#include "engine/streams/program/data_block.h"
#include "model/inst.h"

#include <array>

/// The base of every component that computes a stream. It computes nothing itself: it has a piece of machine code,
/// which a compile places in the data block and copies behind the code of its sources.
///
/// A subclass only hands Recompile a text in the assembler language. There, in0, in1... and out0, out1... are its
/// connectors, and every other variable is its own. The text may name the component's low memory by AddressOf: a
/// component is destroyed only after the code that it was part of has gone. Memory that it frees earlier is its own to
/// guard.
class CInstDynBase2 : public CInst {
public:
    using CInst::CInst;

    void R2L_AllocateOffsets(int id, DataLayout& layout, int out) override;
    int R2L_GetOffset(int out) override;
    void R2L_Compile(int id, int stage, CodeBuffer& code, int out) override;
    void R2L_GetEnvelopes(int id, CPolySection& section, int out) override;
    void InitData(CPolySection& section) override;
    void InitSound(int id, CSoundProcess& process, int lane) override;
    const CCode* R2L_GetCode(int id, int out) override { return m_pCode.get(); }

    void R2L_GetCompileInsts(int id, InstList& found, int out) override;
    void L2R_GetCompileInsts(int id, InstList& found, int in) override;
    void L2R_ReLink(int id, int in) override;

    // For one that has entered itself as a user, of a poly section or of one sound process.

    /// A process has joined its poly section, and is heard from the next buffer on. The engine lock is held.
    virtual void AddSoundProcess() {}
    /// A process has gone. This comes afterwards, when events may be sent.
    virtual void RemoveSoundProcess() {}

    /// For one whose code is written by hand. If the loop is its own, it does without that code from the next compile
    /// on, tells the user, and answers true.
    virtual bool LeaveOut(LoopNumber endless) { return false; }

protected:
    struct OutputSlot {
        int size = kVectorBytes;
        DataLayout::Shape shape = DataLayout::Shape::Vectors;
    };

    /// New code is heard after the next compile. A text that isn't understood is reported, and leaves no code.
    void Recompile(std::string_view text);
    void SetCode(std::unique_ptr<CCode> code);
    /// Null when there is none.
    CCode* GetCode() const { return m_pCode.get(); }
    /// From the latest allocation; -1 for an unknown name.
    int GetVariableOffset(std::string_view name) const;

    /// For AllocateExtra: starts an int variable as something that is true of this layout only.
    void TellCode(std::string_view variable, int32_t value, DataLayout& layout);

    /// What the code calls a connector. Without a name an input is bound to nothing, and an output gets no slot.
    virtual std::string GetInputVariable(int in) const { return "in" + std::to_string(in); }
    virtual std::string GetOutputVariable(int out) const { return "out" + std::to_string(out); }
    /// Where the code reads an input.
    virtual int GetInputOffset(int in) { return In(in).GetOffset(); }
    virtual OutputSlot GetOutputSlot(int out) const;

    /// Appends the code of its sources, and then its own.
    virtual void CompileStage(int id, int stage, CodeBuffer& code);

    /// Ends the allocation, once.
    virtual void AllocateExtra(DataLayout& layout) {}

private:
    CVar* FindVariable(std::string_view name) const;
    void AllocateOutputs(DataLayout& layout);
    void BindInputs();
    /// Those that no connector has placed.
    void AllocateVariables(DataLayout& layout);

    std::unique_ptr<CCode> m_pCode;
    size_t m_codeNumber = 0; ///< the same for the same code
    std::vector<int> m_outOffsets;
    std::vector<const CVar*> m_variablesToStart; ///< its own, as the latest allocation placed them

    OncePerId m_allocation, m_gather, m_collection;
    std::array<OncePerId, kStageCount> m_stages;
};
