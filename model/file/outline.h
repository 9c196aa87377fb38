#pragma once

#include <string>

class CSynth;
struct ModuleHeader;

/// A schematic as text for people: a line for each component, numbered by the way down to it, and under that what
/// feeds its inputs, where it sends without wires, and what it refers to.
std::string Outline(CSynth& synth);

/// One line.
std::string Outline(const ModuleHeader& header);
