#pragma once

#include "components/gui/edits/arriving_texts.h"
#include "components/gui/edits/edit_base.h"

/// Holds a line of text. It shows MIDI messages as text, too.
class CInstEditString : public CInstEditBase {
public:
    using CInstEditBase::CInstEditBase;

private:
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void L2R_Midi(int id, const MidiMessage& message, int in) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override { return m_text; }
    void SetText(const std::string& text) override { m_text = text; }
    void Read(CInstInput& input, int id) override { m_text = PullTextFor(*this, m_text, input, id); }

    std::string m_text;
};
