#include "asm/units/code.h"

#include "platform/text/text.h"

#include <algorithm>
#include <cstring>

namespace {

std::string DumpConnectors(std::span<const CodeConnector> connectors)
{
    std::string text;
    for (const CodeConnector& connector : connectors)
        text += Format("type=%d name=%s\r\n", connector.type, connector.name.c_str());
    return text;
}

std::string DumpBytes(ByteSpan bytes)
{
    constexpr int kBytesInRow = 10;
    std::string text;
    for (int i = 0; i < std::ssize(bytes); ++i) {
        if (i % kBytesInRow == 0)
            text += Format("\r\n%.3d--", i);
        text += Format("%.2X ", bytes[i]);
    }
    return text;
}

} // namespace

std::unique_ptr<CCode> CCode::Clone() const
{
    auto clone = std::make_unique<CCode>();
    clone->m_inputs = m_inputs;
    clone->m_outputs = m_outputs;
    clone->m_stages = m_stages;
    clone->m_tableRefs = m_tableRefs;
    clone->m_vars.reserve(m_vars.size());
    for (const auto& var : m_vars)
        clone->AddVar(var->Clone());
    return clone;
}

bool CCode::HasRoomForInt32(int stage, int32_t offset) const
{
    return IsStage(stage) && offset >= 0 && offset + sizeof(int32_t) <= m_stages[stage].size();
}

void CCode::PatchInt32(int stage, int32_t offset, int32_t value)
{
    if (HasRoomForInt32(stage, offset))
        std::memcpy(&m_stages[stage][offset], &value, sizeof value);
}

CVar& CCode::AddVar(std::unique_ptr<CVar> var)
{
    return *m_vars.emplace_back(std::move(var));
}

CVar* CCode::FindVar(std::string_view name) const
{
    const auto found = std::ranges::find_if(m_vars, [name](const auto& var) { return var->GetName() == name; });
    return found == m_vars.end() ? nullptr : found->get();
}

void CCode::PatchVar(std::string_view name, int32_t dataOffset)
{
    if (CVar* var = FindVar(name))
        PatchVar(*var, dataOffset);
}

void CCode::PatchVar(CVar& var, int32_t dataOffset)
{
    var.m_dataOffset = dataOffset;
    for (const VarReference& reference : var.GetReferences())
        PatchInt32(reference.stage, reference.offset, dataOffset + reference.element * kLaneBytes);
}

int64_t CCode::DataSize() const
{
    int64_t size = 0;
    for (const auto& var : m_vars)
        size += var->GetDataSize();
    return size;
}

std::string CCode::DumpText() const
{
    constexpr const char* kStageHeadings[kStageCount] = {
        "----- stageInit -----\r\nsize=", "\r\n----- stage1 -----\r\nsize=", "\r\n----- stage2 -----\r\nsize2=",
        "\r\n----- stage3 -----\r\nsize3="};

    std::string text = "----- inputs -----\r\n" + DumpConnectors(m_inputs);
    text += "----- outputs -----\r\n" + DumpConnectors(m_outputs);
    text += "----- vars -----\r\n";
    for (const auto& var : m_vars)
        text += var->GetString();
    for (int stage = 0; stage < kStageCount; ++stage)
        text += kStageHeadings[stage] + std::to_string(m_stages[stage].size()) + DumpBytes(m_stages[stage]);
    return text;
}
