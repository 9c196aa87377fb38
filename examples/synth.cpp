// A polyphonic synthesizer with its own panel. This page lays the panel out and wires its knobs; the pieces are in
// synth/.

#include "synth/case.h"
#include "synth/displays.h"
#include "synth/keyboard.h"
#include "synth/knob.h"
#include "synth/look.h"
#include "synth/voices.h"
#include "writer/example.h"

namespace {

constexpr SizeF kPanel{96, 53};
constexpr RectF kFilterCard{3, 8, 32, 27.6f}, kEnvelopeCard{37, 8, 42, 27.6f}, kOutputCard{81, 8, 12, 27.6f};
constexpr RectF kKeys{3, 39, 90, 12};

constexpr auto kByRatio = KnobDesign::kExponential;

// clang-format off
//                                                                    least  most    usual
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
    DrawCase(panel, kPanel, "Poly", "16 voices  ·  sawtooth  ·  four-pole low-pass",
             "To play the letters, tick PC Keyboard under MIDI In");
    DrawCard(panel, kFilterCard, "FILTER");
    DrawCard(panel, kEnvelopeCard, "ENVELOPE");
    DrawCard(panel, kOutputCard, "OUTPUT");
    DrawKeyBed(panel, kKeys);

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

    const Recipe voices = AddVoices(root);
    AddKeyboard(panel, kKeys, midi) >> voices["MIDI"];
    cutoff.value >> voices["Cutoff"];
    resonance.value >> voices["Q"];
    sweep.value >> voices["Sweep"];
    attack.value >> voices["Attack"];
    decay.value >> voices["Decay"];
    sustain.value >> voices["Sustain"];
    release.value >> voices["Release"];
    volume.value >> voices["Volume"];
    voices >> root.Output(ConnectorType::Mono, {}, "Left");
    voices >> root.Output(ConnectorType::Mono, {}, "Right");
}

const Example example({.title = "Velomander Poly", .panelSize = {768, 424}}, Fill);

} // namespace
