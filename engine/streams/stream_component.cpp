#include "engine/streams/stream_component.h"

#include "asm/assembler.h"
#include "asm/code_buffer.h"
#include "engine/streams/poly/poly_section.h"
#include "engine/streams/program/sound_process.h"
#include "model/wiring/stream_types.h"
#include "platform/messages.h"

#include <algorithm>

using Shape = DataLayout::Shape;

namespace {

/// Before the code was placed anywhere.
size_t NumberOf(const CCode& code)
{
    std::string all;
    for (int stage = 0; stage < kStageCount; ++stage)
        all += AsText(code.Stage(stage));
    for (const auto& variable : code.Vars())
        all += variable->Describe();
    return std::hash<std::string>()(all);
}

} // namespace

void CInstDynBase2::Recompile(std::string_view text)
{
    Assembly assembly = AssembleAsmCode(text);
    if (assembly.stop)
        ShowMessage("CInstDynBase2::Recompile> " + GetName() + ", " + assembly.stop->Describe());
    SetCode(nullptr);
    if (!assembly.stop) {
        m_pCode = std::move(assembly.code);
        m_codeNumber = std::hash<std::string_view>()(text); // which says as much, and is sooner read than the code
    }
}

void CInstDynBase2::SetCode(std::unique_ptr<CCode> code)
{
    m_variablesToStart.clear();
    m_pCode = std::move(code);
    m_codeNumber = m_pCode ? NumberOf(*m_pCode) : 0;
}

CVar* CInstDynBase2::FindVariable(std::string_view name) const
{
    return m_pCode ? m_pCode->FindVar(name) : nullptr;
}

int CInstDynBase2::GetVariableOffset(std::string_view name) const
{
    const CVar* variable = FindVariable(name);
    return variable ? variable->GetDataOffset() : CVar::kUnplaced;
}

// Allocation

void CInstDynBase2::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (!m_allocation.Enter(id))
        return;
    layout.AddComponent(*this);
    AllocateOutputs(layout); // first, because a feedback loop asks for them on the way
    for (const auto& input : Inputs())
        input->AllocateOffsets(id, layout);
    if (m_pCode) {
        BindInputs();
        AllocateVariables(layout);
    }
    AllocateExtra(layout);
    layout.AddStarter(*this);
}

CInstDynBase2::OutputSlot CInstDynBase2::GetOutputSlot(int out) const
{
    const ConnectorType type = Out(out).GetType();
    return type == ConnectorType::Frame ? OutputSlot{kFrameBytes, Shape::Frame}
           : IsDouble(type)             ? OutputSlot{kLaneCount * sizeof(double), Shape::Doubles}
                                        : OutputSlot{};
}

void CInstDynBase2::AllocateOutputs(DataLayout& layout)
{
    m_outOffsets.assign(OutputCount(), kUnlinkedOffset);
    m_variablesToStart.clear();
    if (m_pCode)
        for (const auto& variable : m_pCode->Vars())
            m_pCode->PatchVar(*variable, CVar::kUnplaced);
    for (int out = 0; out < OutputCount(); ++out) {
        const std::string name = GetOutputVariable(out);
        if (name.empty())
            continue;
        CVar* variable = FindVariable(name);
        const auto [size, shape] = GetOutputSlot(out);
        m_outOffsets[out] =
            layout.Allocate(*this, std::max(size, variable ? variable->GetDataSize() : 0), shape, m_codeNumber);
        if (variable)
            m_pCode->PatchVar(*variable, m_outOffsets[out]);
        if (variable && shape == Shape::Vectors) // any other starts as the data block has it
            m_variablesToStart.push_back(variable);
    }
}

void CInstDynBase2::BindInputs()
{
    for (int in = 0; in < InputCount(); ++in)
        m_pCode->PatchVar(GetInputVariable(in), GetInputOffset(in));
}

void CInstDynBase2::AllocateVariables(DataLayout& layout)
{
    for (const auto& variable : m_pCode->Vars()) {
        if (variable->GetDataOffset() != CVar::kUnplaced)
            continue;
        const Shape shape = variable->GetKind() == VarKind::Double ? Shape::Doubles
                            : variable->GetKind() == VarKind::Int  ? Shape::Integers
                                                                   : Shape::Vectors;
        m_pCode->PatchVar(*variable, layout.Allocate(*this, variable->GetDataSize(), shape, m_codeNumber));
        m_variablesToStart.push_back(variable.get());
    }
}

void CInstDynBase2::TellCode(std::string_view variable, int32_t value, DataLayout& layout)
{
    auto& told = static_cast<CVarInt&>(*FindVariable(variable));
    told.SetValue(value);
    m_pCode->PatchVar(told, layout.Allocate(*this, told.GetDataSize(), Shape::Given));
}

int CInstDynBase2::R2L_GetOffset(int out)
{
    if (out < std::ssize(m_outOffsets))
        return m_outOffsets[out];
    ShowMessage("CInstDynBase2::R2L_GetOffset> error: outIndex>=m_outOffsets.GetSize()\r\ncaption=" + GetLabel());
    return kUnlinkedOffset;
}

// Code, sources first

void CInstDynBase2::R2L_Compile(int id, int stage, CodeBuffer& code, int)
{
    if (m_stages[stage].Enter(id))
        CompileStage(id, stage, code);
}

void CInstDynBase2::CompileStage(int id, int stage, CodeBuffer& code)
{
    for (const auto& input : Inputs())
        input->Compile(id, stage, code);
    if (m_pCode)
        code.Append(m_pCode->Stage(stage));
}

// Starting values

void CInstDynBase2::InitData(CPolySection& section)
{
    for (const CVar* variable : m_variablesToStart)
        section.AddVariable(*variable);
}

void CInstDynBase2::InitSound(int, CSoundProcess& process, int lane)
{
    for (const CVar* variable : m_variablesToStart)
        variable->InitialiseLane(process.Block().Data(), lane);
}

// Passes that only spread

void CInstDynBase2::R2L_GetEnvelopes(int id, CPolySection& section, int)
{
    if (!m_gather.Enter(id))
        return;
    if (m_pCode && !m_pCode->Stage(kStageInit).empty())
        section.AddInitialised(*this);
    for (const auto& input : Inputs())
        input->GetEnvelopes(id, section);
}

void CInstDynBase2::R2L_GetCompileInsts(int id, InstList& found, int)
{
    if (!m_collection.Enter(id))
        return;
    for (const auto& input : Inputs())
        input->GetStreamCompileInsts(id, found);
    for (const auto& output : Outputs())
        output->L2R_GetCompileInsts(id, found);
}

void CInstDynBase2::L2R_GetCompileInsts(int id, InstList& found, int)
{
    CInstDynBase2::R2L_GetCompileInsts(id, found, 0);
}

void CInstDynBase2::L2R_ReLink(int id, int)
{
    for (int out = 0; out < OutputCount(); ++out)
        Out(out).ReLink(id);
}
