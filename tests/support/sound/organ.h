#pragma once

#include "model/recipe.h"

/// The smallest instrument: a sine for each key that is down, from the root's Midi input to its Mono output.
/// Answers the Float that sets its level.
inline Ingredient BuildOrgan(const Recipe& root)
{
    const Ingredient voices = root.Input(ConnectorType::Midi) >> root.Add(Kind::MidiToVoices);
    const Ingredient poly = voices >> root.Add(Kind::VoicesToPoly);
    root.Add(Kind::Int).Holding(8) >> voices["Max"];

    const Ingredient envelope = root.Add(Kind::Adsr);
    root.Add(Kind::Int).Holding(20) >> envelope["A"];
    root.Add(Kind::Int).Holding(20) >> envelope["D"];
    root.Add(Kind::Float).Holding(1) >> envelope["S"];
    root.Add(Kind::Int).Holding(20) >> envelope["R"];
    root.Add(Kind::Int).Holding(1) >> envelope["Hold"];

    const Ingredient voice = poly >> root.Add(Kind::Sine) >> root.Add(Kind::StreamMultiply);
    envelope >> voice[1];
    const Ingredient mix = voice >> root.Add(Kind::PolyToMono) >> root.Add(Kind::StreamMultiply);
    const Ingredient level = root.Add(Kind::Float).Holding(0.25);
    level >> mix[1];
    mix >> root.Output(ConnectorType::Mono);
    return level;
}
