#include "components/gui/edits/string_edit.h"

#include "model/references/reference.h"
#include "platform/files/archive.h"

std::string CInstEditString::R2L_GetString(int id, CInstReference* reference, int)
{
    if (!reference || !IsInReferenceMode())
        return m_text;
    const CRefVarString* variable = reference->FindVar(*this);
    return variable ? variable->GetValue() : "null";
}

void CInstEditString::L2R_Midi(int id, const MidiMessage& message, int)
{
    m_text = DescriptionOf(message).value_or(m_text);
    SendValue(id);
}

void CInstEditString::SaveExtra(ArchiveWriter& archive)
{
    CInstEditBase::SaveExtra(archive);
    archive.WriteText(m_text);
}

void CInstEditString::LoadExtra(ArchiveReader& archive, int version)
{
    CInstEditBase::LoadExtra(archive, version);
    SetText(archive.ReadText());
}
