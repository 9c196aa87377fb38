#pragma once

#include "components/gui/edits/edit_base.h"
#include "components/gui/edits/text_value.h"

/// Holds a line of text. It shows MIDI messages as text, too.
class CInstEditString : public AnswersWithText<CInstEditBase> {
public:
    using AnswersWithText::AnswersWithText;

private:
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    void L2R_Midi(int id, const MidiMessage& message, int in) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override { return m_value.Get(); }
    void SetText(const std::string& text) override { m_value.Set(text); }
    void Read(CInstInput& input, int id) override { SetText(PullTextFor(*this, m_value, input, id)); }
};
