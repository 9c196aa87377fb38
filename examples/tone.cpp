// The smallest schematic that sounds: a sine of 440 Hz at half of full scale, whatever the sample rate.

#include "kit/remark.h"
#include "writer/example.h"

namespace {

const Example example({.title = "Tone"}, [](Recipe& root) {
    const auto note = root.Add(Kind::Float, {4, 6}, "Note").Holding(69);
    const auto frequency = root.Add(Kind::PitchToFreq, {18, 5});
    const auto sine = root.Add(Kind::Sine, {28, 4});
    const auto level = root.Add(Kind::Float, {26, 18}, "Level").Holding(0.5);
    const auto amplifier = root.Add(Kind::StreamMultiply, {42, 6});

    note >> frequency >> sine >> amplifier[0];
    level >> amplifier[1];
    amplifier >> root.Output(ConnectorType::Mono, {54, 4}, "Left");
    amplifier >> root.Output(ConnectorType::Mono, {54, 10}, "Right");
    Remark(root, "A sine of 440 Hz at half of full scale. Click into a number and type another.", {4, 26});
});

} // namespace
