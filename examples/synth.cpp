// A polyphonic synthesizer with its own panel. This page lays the panel out and wires its knobs; the pieces are in
// synth/.

#include "synth/case.h"
#include "synth/displays.h"
#include "synth/keyboard.h"
#include "synth/knob.h"
#include "synth/look.h"
#include "synth/programs.h"
#include "synth/voices.h"
#include "writer/example.h"

namespace {

constexpr SizeF kPanel{127, 53};
constexpr RectF kOscillatorCard{3, 8, 32, 27.6f}, kFilterCard{36, 8, 32, 27.6f}, kEnvelopeCard{69, 8, 42, 27.6f},
    kOutputCard{112, 8, 12, 27.6f};
constexpr RectF kProgramWindow{36, 1.9f, 32, 4.2f}, kKeys{3, 39, 121, 12};

constexpr auto kByRatio = KnobDesign::kExponential;

// clang-format off
//                                                                    least  most    usual
constexpr KnobDesign kBlend    {"Blend",     look::kViolet, "%.0f %%",  0,   100,    50};
constexpr KnobDesign kInterval {"Interval",  look::kViolet, "%.0f st",  -12, 24,     0,    KnobDesign::kStepped};
constexpr KnobDesign kDetune   {"Detune",    look::kViolet, "%.0f ct",  0,   50,     7};
constexpr KnobDesign kCutoff   {"Cutoff",    look::kAmber,  "%.0f Hz",  120, 18'000, 700,  kByRatio};
constexpr KnobDesign kResonance{"Resonance", look::kAmber,  "Q %.2f",   0.7, 2.2,    1.1};
constexpr KnobDesign kSweep    {"Sweep",     look::kAmber,  "%.1f oct", 0,   5,      2.5};
constexpr KnobDesign kAttack   {"Attack",    look::kTeal,   "%.0f ms",  1,   3000,   8,    kByRatio};
constexpr KnobDesign kDecay    {"Decay",     look::kTeal,   "%.0f ms",  10,  4000,   450,  kByRatio};
constexpr KnobDesign kSustain  {"Sustain",   look::kTeal,   "%.0f %%",  0,   100,    55};
constexpr KnobDesign kRelease  {"Release",   look::kTeal,   "%.0f ms",  5,   5000,   400,  kByRatio};
constexpr KnobDesign kVolume   {"Volume",    look::kSilver, "%.0f %%",  0,   100,    75};
// clang-format on

void Fill(Recipe& root)
{
    const auto midi = root.Input(ConnectorType::Midi, {}, "MIDI");
    const Painter panel = Painter::Panel(root, kPanel);
    DrawCase(panel, kPanel, "Poly", "16 voices  ·  two oscillators  ·  four-pole low-pass",
             "To play the letters, tick PC Keyboard under MIDI In");
    DrawCard(panel, kOscillatorCard, "OSCILLATORS");
    DrawCard(panel, kFilterCard, "FILTER");
    DrawCard(panel, kEnvelopeCard, "ENVELOPE");
    DrawCard(panel, kOutputCard, "OUTPUT");
    DrawKeyBed(panel, kKeys);

    const Knob blend = AddKnob(panel, KnobOf(kOscillatorCard, 0), kBlend);
    const Knob interval = AddKnob(panel, KnobOf(kOscillatorCard, 1), kInterval);
    const Knob detune = AddKnob(panel, KnobOf(kOscillatorCard, 2), kDetune);
    AddWaveDisplay(panel, DisplayOf(kOscillatorCard), blend.turn, interval.value, detune.value);

    const Knob cutoff = AddKnob(panel, KnobOf(kFilterCard, 0), kCutoff);
    const Knob resonance = AddKnob(panel, KnobOf(kFilterCard, 1), kResonance);
    const Knob sweep = AddKnob(panel, KnobOf(kFilterCard, 2), kSweep);
    AddFilterDisplay(panel, DisplayOf(kFilterCard), cutoff.value, resonance.value);

    const Knob attack = AddKnob(panel, KnobOf(kEnvelopeCard, 0), kAttack);
    const Knob decay = AddKnob(panel, KnobOf(kEnvelopeCard, 1), kDecay);
    const Knob sustain = AddKnob(panel, KnobOf(kEnvelopeCard, 2), kSustain);
    const Knob release = AddKnob(panel, KnobOf(kEnvelopeCard, 3), kRelease);
    AddEnvelopeDisplay(panel, DisplayOf(kEnvelopeCard), attack.turn, decay.turn, sustain.turn, release.turn);

    const Knob volume = AddKnob(panel, KnobOf(kOutputCard, 0), kVolume);
    AddVolumeDisplay(panel, DisplayOf(kOutputCard), volume.turn);

    const auto knobs = {blend, interval, detune, cutoff, resonance, sweep, attack, decay, sustain, release, volume};
    AddPrograms(panel, kProgramWindow, midi, knobs);

    const Recipe voices = AddVoices(root);
    AddKeyboard(panel, kKeys, midi) >> voices["MIDI"];
    for (const Knob& knob : knobs)
        knob.value >> voices[knob.design.name];
    voices >> root.Output(ConnectorType::Mono, {}, "Left");
    voices >> root.Output(ConnectorType::Mono, {}, "Right");
}

const Example example({.title = "Velomander Poly", .panelSize = {1016, 424}}, Fill);

} // namespace
