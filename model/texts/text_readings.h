#pragma once

#include "model/interface/values.h"

#include <tuple>

/// What a text stands for as each type of value: see typed_texts.h. Panels pull these at every redraw, so each is read
/// from the text once.
class TextReadings {
public:
    void Follow(std::string text);

    std::optional<Colour> AsColour();
    std::optional<Pen> AsPen(float zoom);
    std::optional<Font> AsFont(float zoom);
    std::optional<StringFormat> AsFormat();
    std::optional<RectF> AsArea();
    /// Null for an empty list.
    const FloatArray* AsFloats();
    const IntArray* AsInts();
    const StringArray* AsStrings();

private:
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
    std::tuple<FloatArray, IntArray, StringArray> m_lists; ///< they stay: a component may hold one over a new text
};
