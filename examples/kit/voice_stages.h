#pragma once

/// What the Voices modules of the instruments have in common. Each piece has its place on that module's grid.

#include "formula.h"
#include "remark.h"

/// One stage of a voice, as a module within Voices.
class Stage : public Recipe {
public:
    Stage(const Recipe& voices, Point at, const char* name, const char* remark) : Recipe(voices.Module(at, name))
    {
        Sized({12, 3});
        Remark(*this, remark);
    }

    Formula Signal(const Formula& outside, const char* name) const
    {
        const auto port = Input(ConnectorType::Stream, {}, name);
        outside >> (*this)[name];
        return port;
    }

    /// A knob's value, from a port of Voices that is added in this row.
    Formula Control(const char* name, int row) const
    {
        const auto port = Input(ConnectorType::Float, {}, name);
        Around(*this).Input(ConnectorType::Float, {4, row}, name) >> (*this)[name];
        return port;
    }

    Ingredient Gives(const Formula& result) const
    {
        result >> Output(ConnectorType::Stream);
        return *this;
    }
};

/// With the port "MIDI". It also hears the panel's keys.
Ingredient AddAllocator(const Recipe& voices, int mostVoices);
Ingredient AddEnvelope(const Recipe& voices);
/// It has an input and an output of each of these names.
Stage AddVolume(const Recipe& voices, Point at, double loudest, std::initializer_list<const char*> channels);
