#pragma once

#include "model/inst.h"

/// A text, and what it stands for as each type of value: see typed_texts.h.
class TextValue {
public:
    const std::string& Get() const { return m_text; }
    void Set(const std::string& text);
    /// Becomes a line about the message, if that is of a sort that has one.
    void Describe(const MidiMessage& message);

    Colour AsColour();
    Pen AsPen(float zoom);
    Font AsFont(float zoom);
    StringFormat AsFormat();
    RectF AsArea();
    /// Null for an empty list.
    const FloatArray* AsFloats();
    const IntArray* AsInts();
    const StringArray* AsStrings();

private:
    /// Panels pull these at every redraw, so each is read from the text once.
    struct Readings {
        std::optional<Colour> colour;
        std::optional<StringFormat> format;
        std::optional<RectF> area;
        std::optional<Pen> pen;
        std::optional<Font> font;
        const FloatArray* floats = nullptr;
        const IntArray* ints = nullptr;
        const StringArray* strings = nullptr;
    };

    std::string m_text;
    Readings m_readings;
    std::tuple<FloatArray, IntArray, StringArray> m_lists; ///< they stay: who pulled one may hold it over a new text
};

/// What an input offers in place of a box's text: the box's own, or the one behind its row on a properties panel.
/// Nothing, when that has come round a loop and is growing without end.
std::string PullTextFor(const CInst& box, const TextValue& held, CInstInput& input, int id);

/// Has a component answer with its text whatever it is asked for.
template <class Base>
class AnswersWithText : public Base {
public:
    using Base::Base;

protected:
    std::string R2L_GetString(int id, CInstReference*, int) override { return m_value.Get(); }
    std::optional<Colour> R2L_GetColor(int id, int) override { return m_value.AsColour(); }
    std::optional<Pen> R2L_GetPen(int id, float zoom, int) override { return m_value.AsPen(zoom); }
    std::optional<Font> R2L_GetFont(int id, float zoom, int) override { return m_value.AsFont(zoom); }
    std::optional<StringFormat> R2L_GetStringFormat(int id, int) override { return m_value.AsFormat(); }
    std::optional<RectF> R2L_GetArea(int id, int) override { return m_value.AsArea(); }
    const FloatArray* R2L_GetGraph(int, int) override { return m_value.AsFloats(); }
    const FloatArray* R2L_GetFloatArray(int, int) override { return m_value.AsFloats(); }
    const IntArray* R2L_GetIntArray(int, int) override { return m_value.AsInts(); }
    const StringArray* R2L_GetStringArray(int, int) override { return m_value.AsStrings(); }

    TextValue m_value;
};
