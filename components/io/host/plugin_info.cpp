#include "components/io/host/plugin_info.h"

#include "model/synth.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/files/settings.h"

std::string CInstVSTPluginInfo::GetVersionNumber() const
{
    return In(kVersion).IsLinked() ? std::to_string(In(kVersion).GetInt(NewTriggerId())) : "";
}

std::string CInstPluginFolder::R2L_GetString(int id, CInstReference* reference, int)
{
    if (GetSynth().IsPlayer())
        return GetPluginFolder();
    return In(0).IsLinked() ? In(0).GetString(id, reference) : GetAppSettings().pluginsFolder;
}

// Internal Controller

void CInstDPController::L2R_Trigger(int id, int in)
{
    if (in == kName)
        return Rename(id);
    m_value = In(kValue).GetFloat(id);
    TellHost(m_name, m_name);
}

void CInstDPController::Refresh()
{
    m_value = In(kValue).GetFloat(NewTriggerId());
    Rename(NewTriggerId());
}

void CInstDPController::Rename(int id)
{
    const std::string before = std::exchange(m_name, In(kName).GetString(id));
    TellHost(before, m_name);
}

void CInstDPController::TellHost(const std::string& oldName, const std::string& newName)
{
    if (!IsHostStudioMode())
        return;
    m_index = CurrentHost().OnControllerChange({oldName, newName, m_value, m_index});
    if (m_index == -1)
        m_name.clear();
}

void CInstDPController::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_index);
}

void CInstDPController::LoadExtra(ArchiveReader& archive, int)
{
    m_index = archive.ReadI32();
}
