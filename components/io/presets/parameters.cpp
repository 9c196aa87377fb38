#include "components/io/presets/parameters.h"

#include "model/host.h"
#include "platform/files/archive.h"

// VST Parameter

void CInstPreset::L2R_Trigger(int id, int in)
{
    if (in == kRecord) {
        SetRecording(id, In(kRecord).GetBoolean(id));
        CurrentHost().OnPresetTableChanged();
    } else if (in == kValue && m_trigger.Enter(id) && HasCurrentProgram()) {
        SendBeforeChange(id);
        FinishChange(id, In(kValue).GetFloat(id));
        ReportChange(id);
    }
}

void CInstPreset::SetParamValue(int parameter, float value)
{
    if (value != GetParamValue(parameter))
        ChangeForHost([&] { return value; });
}

void CInstPreset::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(GetProgramCount());
    for (int program = 0; program < GetProgramCount(); ++program)
        archive.WriteFloat(std::get<float>(m_stored[program]));
    archive.WriteBool(m_bLocked);
    archive.WriteFloat(std::get<float>(m_value));
    archive.WriteI32(GetOrder());
    archive.WriteBool(m_recording);
}

void CInstPreset::LoadExtra(ArchiveReader& archive, int version)
{
    constexpr int kVersionWithLock = 23, kVersionWithRecordFlag = 101;

    std::vector<PresetValue> stored(ReadProgramCount(archive));
    std::ranges::generate(stored, [&] { return archive.ReadFloat(); });
    SetLoadedPrograms(std::move(stored));
    if (version >= kVersionWithLock)
        m_bLocked = archive.ReadBool();
    if (version >= kVersionWithCurrentValue)
        m_value = archive.ReadFloat();
    if (version >= kVersionWithOrder)
        SetOrder(archive.ReadI32());
    m_recordFlagUnknown = version < kVersionWithRecordFlag;
    if (!m_recordFlagUnknown)
        m_recording = archive.ReadBool();
}

void CInstPreset::Refresh()
{
    if (m_recordFlagUnknown)
        m_recording = In(kRecord).GetBoolean(NewTriggerId());
}

// VST Preset String

std::string CInstPresetString::R2L_GetString(int, CInstReference*, int)
{
    return HasCurrentProgram() ? std::get<std::string>(m_value) : "";
}

void CInstPresetString::L2R_Trigger(int id, int in)
{
    if (in != kValue || !m_trigger.Enter(id) || !HasCurrentProgram())
        return;
    SendBeforeChange(id);
    FinishChange(id, In(kValue).GetString(id));
}

void CInstPresetString::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(GetProgramCount());
    for (int program = 0; program < GetProgramCount(); ++program)
        archive.WriteText(std::get<std::string>(m_stored[program]));
    archive.WriteBool(m_bLocked);
    archive.WriteText(std::get<std::string>(m_value));
    archive.WriteI32(GetOrder());
}

void CInstPresetString::LoadExtra(ArchiveReader& archive, int)
{
    std::vector<PresetValue> stored(ReadProgramCount(archive));
    std::ranges::generate(stored, [&] { return archive.ReadText(); });
    SetLoadedPrograms(std::move(stored));
    m_bLocked = archive.ReadBool();
    m_value = archive.ReadText();
    SetOrder(archive.ReadI32());
}
