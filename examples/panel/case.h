#pragma once

#include "knob.h"

/// The back of a panel, with the instrument's name and two lines of small print.
void DrawCase(const Painter& back, SizeF size, const char* name, const char* firstLine, const char* secondLine);
/// A raised plate with a heading.
void DrawCard(const Painter& back, const RectF& card, const char* heading);

/// The root's panel, with its back tucked into a module.
struct Case {
    Case(const Recipe& root, SizeF size, Point at, const char* name, const char* firstLine, const char* secondLine);

    /// What the keys lie in.
    void DrawKeyBed(const RectF& keys) const;

    Painter panel, back;
};

/// A module whose panel holds a display, and a row of knobs below it. It has an output for each knob.
class Card {
public:
    Card(const Painter& panel, const RectF& place, Point at, const char* name, const char* remark);

    Knob AddKnob(float column, const KnobDesign& design) const;
    const Recipe& Module() const { return m_nested.first; }
    const Painter& Face() const { return m_nested.second; }
    RectF Display() const { return {1, 3, m_place.width - 2, 10}; }

    /// Links each output to the input of the same name.
    void operator>>(const Recipe& module) const;

private:
    RectF m_place;
    std::pair<Recipe, Painter> m_nested;
};
