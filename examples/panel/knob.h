#pragma once

#include "../kit/painter.h"

struct KnobDesign {
    enum Taper {
        kLinear,
        kExponential, ///< equal turns give equal ratios, as the ear hears pitch and time
        kStepped,     ///< whole numbers only
    };

    const char* name;
    Colour colour;
    const char* format; ///< of the read-out
    double least, most, usual;
    Taper taper = kLinear;
};

struct Knob {
    Formula value; ///< as it is shown, from least to most
    Formula turn;  ///< from 0 to 1
    KnobDesign design;
    Ingredient parameter;

    /// Its value in each program.
    void SetPrograms(const std::vector<double>& values) const;
};

/// A knob with its name and value below it. Dragging up turns it up, and a double click turns it back to its usual
/// value. Its turn is a parameter, for the preset manager that reaches it by a wireless link without a name; a host
/// lists the knobs by their orders.
Knob AddKnob(const Painter& panel, PointF topLeft, const KnobDesign& design, int order, Point at);
