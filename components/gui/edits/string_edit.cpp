#include "components/gui/edits/string_edit.h"

#include "model/references/reference.h"
#include "platform/files/archive.h"

std::string CInstEditString::R2L_GetString(int id, CInstReference* reference, int)
{
    if (!reference || !IsInReferenceMode())
        return m_value.Get();
    const CRefVarString* variable = reference->FindVar(*this);
    return variable ? variable->GetValue() : "null";
}

void CInstEditString::L2R_Midi(int id, const MidiMessage& message, int)
{
    m_value.Describe(message);
    SendValue(id);
}

void CInstEditString::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteText(m_value.Get());
}

void CInstEditString::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    SetText(archive.ReadText());
}
