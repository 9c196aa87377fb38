#include "components/data/routing/router.h"

#include "asm/engine_dialect.h"
#include "components/data/routing/silence.h"
#include "engine/streams/stream_engine.h"
#include "model/editing/user_edit.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "model/wiring/data_layout.h"
#include "model/wiring/stream_types.h"
#include "model/wiring/wire.h"
#include "platform/files/archive.h"

// The selection

int CInstRouter::ReadIndex(int id) const
{
    const int index = In(kIndex).GetInt(id);
    return std::max(std::min(index, m_branches.Count() - kSpares - 1), 0);
}

int CInstRouter::TellSelection(int id)
{
    const int selection = ReadIndex(id);
    m_selection = m_selection.value_or(selection);
    return selection;
}

bool CInstRouter::Switch(int id)
{
    const int selection = ReadIndex(id);
    if (std::exchange(m_selection, selection) == selection)
        return false;
    RedrawBody(*this);
    if (m_type == ConnectorType::Bus || m_carriesStreams)
        L2R_ReLink(NewTriggerId(), kIndex);
    return true;
}

// Branches and their type

Connector& CInstRouter::Trunk() const
{
    return m_branches.AreInputs() ? static_cast<Connector&>(Out(0)) : In(kFirstData);
}

void CInstRouter::Provide(int branch)
{
    if (branch < m_branches.Count() - kSpares)
        return;
    m_branches.GrowTo(std::min(branch, kMostBranches) + 1 + kSpares);
    ApplyDataType();
}

void CInstRouter::ApplyDataType()
{
    m_branches.AreInputs() ? Out(0).SetType(m_type) : In(kFirstData).SetType(m_type);
    for (int branch = 0; branch < m_branches.Count(); ++branch)
        m_branches.SetType(branch, branch < m_branches.Count() - kSpares ? m_type : ConnectorType::Template);
}

void CInstRouter::R2L_GetSources(Wire& wire, int)
{
    wire.relays.push_back(this);
    wire.copiesSources = true;
    for (const auto& input : DataInputs())
        wire.AddSourcesOf(*input);
}

void CInstRouter::L2R_GetConsumers(Wire& wire, int in)
{
    if (in == kIndex)
        return CInst::L2R_GetConsumers(wire, in);
    wire.relays.push_back(this);
    wire.copiesForConsumers = true;
    for (const auto& output : Outputs())
        if (!wire.onlySelected || OutputBehind(in) == output.get())
            wire.AddConsumersOf(*output);
}

void CInstRouter::SettleType()
{
    Wire wire;
    R2L_GetSources(wire, 0);
    L2R_GetConsumers(wire, kFirstData);
    m_type = wire.TypeFor(m_type);
    ApplyDataType();
}

void CInstRouter::OnInputLinksChanged(int in)
{
    if (in == kIndex)
        return;
    if (m_branches.AreInputs())
        Provide(in - kFirstData);
    FollowLinks();
}

void CInstRouter::OnOutputLinksChanged(int out)
{
    if (!m_branches.AreInputs())
        Provide(out);
    FollowLinks();
}

void CInstRouter::FollowLinks()
{
    m_branches.Resize(1, kSpares);
    ApplyDataType();
    if (m_selection) // the index may name another branch now that there are more or fewer
        L2R_Trigger(NewTriggerId(), kIndex);
}

void CInstRouter::R2L_SetInOutType(int id, ConnectorType type, int)
{
    if (!m_typeRequest.Enter(id))
        return;
    m_type = AdaptStream(m_type, type);
    ApplyDataType();
    for (const auto& input : DataInputs())
        input->SetInOutType(id, type);
}

void CInstRouter::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_branches.Count() - kSpares);
    archive.WriteI32(static_cast<int>(m_type));
}

void CInstRouter::LoadExtra(ArchiveReader& archive, int)
{
    m_branches.Resize(std::min(archive.ReadI32(), kMostBranches) + kSpares, kSpares);
    m_type = ToConnectorType(archive.ReadI32()).value_or(ConnectorType::Template);
    ApplyDataType();
}

void CInstRouter::DrawBox(Graphics& graphics, float zoom, PointF at) const
{
    const int selection = std::min(m_selection ? *m_selection : ReadIndex(NewTriggerId()), m_branches.Count() - 1);
    DrawRoutes(graphics, zoom, at, m_type, {{Trunk(), m_branches[selection]}});
}

// Streams

void CInstRouter::R2L_AllocateOffsets(int id, DataLayout& layout, int)
{
    if (!m_allocation.Enter(id))
        return;
    m_slots.assign(IsStream(m_type) ? OutputCount() : 0, 0);
    if (m_slots.empty() && m_type != ConnectorType::Bus) // a bus leads to streams, but has no slot
        return;
    m_carriesStreams = true;
    for (int& slot : m_slots)
        slot = layout.Allocate(*this);
    for (const auto& input : DataInputs())
        input->AllocateOffsets(id, layout);
}

std::optional<int> CInstRouter::FindSlot(int out) const
{
    return out < std::ssize(m_slots) ? std::optional(m_slots[out]) : std::nullopt;
}

void CInstRouter::R2L_Compile(int id, int stage, CodeBuffer& code, int out)
{
    CInstInput* source = FindSlot(out) ? InputBehind(out) : nullptr;
    if (!source || !m_stages[stage].Enter(id))
        return;
    source->Compile(id, stage, code);
    AssembleCopy(source->GetOffset(), m_slots[out], code);
}

void CInstRouter::R2L_GetEnvelopes(int id, CPolySection& section, int out)
{
    CInstInput* source = FindSlot(out) ? InputBehind(out) : nullptr;
    if (source && m_gather.Enter(id))
        source->GetEnvelopes(id, section);
}

void CInstRouter::R2L_GetCompileInsts(int id, InstList& found, int)
{
    if (!m_collection.Enter(id))
        return;
    for (const auto& input : DataInputs())
        input->GetStreamCompileInsts(id, found);
    for (const auto& output : Outputs())
        output->L2R_GetCompileInsts(id, found);
}

/// One id for all outputs, so that the sinks compile once.
void CInstRouter::L2R_ReLink(int id, int)
{
    const JointCompile compile(GetSynth());
    for (int out = 0; out < OutputCount(); ++out)
        Out(out).ReLink(id);
}

// ---- The Selector ---------------------------------------------------------------------------------------------------

CInstInput* CInstNSelIn::GetInput(int index)
{
    Provide(index - kFirstData);
    return CInst::GetInput(index);
}

void CInstNSelIn::L2R_Trigger(int id, int in)
{
    if (in == kIndex && Switch(id))
        Out(0).SendTrigger(NewTriggerId());
    else if (in != kIndex && in == kFirstData + TellSelection(id))
        Out(0).SendTrigger(id);
}

// ---- The Multiplexer ------------------------------------------------------------------------------------------------

CInstOutput* CInstMultiplexer::GetOutput(int index)
{
    Provide(index);
    return CInst::GetOutput(index);
}

void CInstMultiplexer::L2R_Trigger(int id, int in)
{
    if (Switch(id) || in != kIndex)
        Out(*m_selection).SendTrigger(id);
}

void CInstMultiplexer::R2L_Compile(int id, int stage, CodeBuffer& code, int out)
{
    CInstRouter::R2L_Compile(id, stage, code, out);

    // For whichever output asks first: nothing need hang on the selected one.
    if (stage != kStage1 || !FindSlot(out) || !m_silence.Enter(id) || m_branches.Count() - kSpares <= 1)
        return;
    const int selected = TellSelection(id);
    AssembleText("movaps xmm0,silence;", {{"silence", kSilenceOffset}}, code);
    for (int other = 0; other < m_branches.Count() - kSpares; ++other)
        if (const std::optional<int> slot = FindSlot(other); slot && other != selected)
            AssembleText("movaps slot,xmm0;", {{"slot", *slot}}, code);
}
