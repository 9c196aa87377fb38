#include "components/gui/edits/number_edits.h"

#include "platform/files/archive.h"
#include "platform/files/settings.h"
#include "platform/text/numbers.h"
#include "platform/text/text.h"

int CInstEditInt::R2L_GetInt(int id, int)
{
    CatchUp(id);
    return m_value;
}

void CInstEditInt::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteI32(m_value);
}

void CInstEditInt::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    m_value = archive.ReadI32();
}

std::string CInstEditInt::GetText() const
{
    return Format("%d", m_value);
}

void CInstEditInt::SetText(const std::string& text)
{
    m_value = LeadingInt(text);
}

float CInstEditFloat::R2L_GetFloat(int id, int)
{
    CatchUp(id);
    return m_value;
}

void CInstEditFloat::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteFloat(m_value);
}

void CInstEditFloat::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    m_value = archive.ReadFloat();
}

std::string CInstEditFloat::GetText() const
{
    return FloatToText(m_value);
}

void CInstEditFloat::SetText(const std::string& text)
{
    m_value = LeadingReal(text);
}
