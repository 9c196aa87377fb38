#pragma once

#include "components/gui/edits/edit_base.h"

/// Holds a text, and answers with it whatever it is asked for: see typed_texts.h. It shows MIDI messages as text, too.
class CInstEditString : public CInstEditBase {
public:
    using CInstEditBase::CInstEditBase;

private:
    std::string R2L_GetString(int id, CInstReference* reference, int out) override;
    std::optional<Colour> R2L_GetColor(int id, int out) override;
    std::optional<Pen> R2L_GetPen(int id, float zoom, int out) override;
    std::optional<Font> R2L_GetFont(int id, float zoom, int out) override;
    std::optional<StringFormat> R2L_GetStringFormat(int id, int out) override;
    std::optional<RectF> R2L_GetArea(int id, int out) override;
    const FloatArray* R2L_GetGraph(int id, int out) override { return R2L_GetFloatArray(id, out); }
    const FloatArray* R2L_GetFloatArray(int id, int out) override;
    const IntArray* R2L_GetIntArray(int id, int out) override;
    const StringArray* R2L_GetStringArray(int id, int out) override;
    void L2R_Midi(int id, const MidiMessage& message, int in) override;

    void SaveExtra(ArchiveWriter& archive) override;
    void LoadExtra(ArchiveReader& archive, int version) override;

    std::string GetText() const override { return m_text; }
    void SetText(const std::string& text) override;
    void ReadInput(int id) override { SetText(In(0).GetString(id)); }

    const std::string& CurrentText(int id);

    /// Panels pull these at every redraw, so each is read from the text once.
    struct Readings {
        std::optional<Colour> colour;
        std::optional<StringFormat> format;
        std::optional<RectF> area;
        std::optional<Pen> pen;
        std::optional<Font> font;
        std::optional<FloatArray> floats;
        std::optional<IntArray> ints;
        std::optional<StringArray> strings;
    };

    std::string m_text;
    Readings m_readings;
};
