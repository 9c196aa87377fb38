// A polyphonic synthesizer with its own panel. This page lays the panel out and wires its knobs; its own pieces are in
// synth/, and those that it shares in panel/.

#include "kit/remark.h"
#include "panel/case.h"
#include "panel/displays.h"
#include "panel/keyboard.h"
#include "panel/knob.h"
#include "panel/look.h"
#include "synth/programs.h"
#include "synth/voices.h"
#include "writer/example.h"

namespace {

// An eighth of the panelSize given below: 127 x 8 = 1016 and 53 x 8 = 424. Both describe one
// panel, so they change together.
constexpr SizeF kPanel{127, 53};
// Cards stand one unit apart, and the last ends at 124, level with the keys' 3 + 121. A card is 2
// units wide plus 10 for each knob: 32 for three, 42 for four, 12 for one.
constexpr RectF kOscillatorCard{3, 8, 32, 28}, kFilterCard{36, 8, 32, 28}, kEnvelopeCard{69, 8, 42, 28},
    kOutputCard{112, 8, 12, 28};
constexpr RectF kProgramWindow{36, 1.9f, 32, 4.2f}, kKeys{3, 39, 121, 12};

constexpr auto kByRatio = KnobDesign::kExponential;

// clang-format off
//                                                                    least  most    usual
constexpr KnobDesign kBlend    {"Blend",     look::kViolet, "%.0f %%",  0,   100,    50};
constexpr KnobDesign kInterval {"Interval",  look::kViolet, "%.0f st",  -12, 24,     0,    KnobDesign::kStepped};
constexpr KnobDesign kDetune   {"Detune",    look::kViolet, "%.0f ct",  0,   50,     7};
// A scale by ratio can't reach zero, so a knob of this kind needs a least value above it.
constexpr KnobDesign kCutoff   {"Cutoff",    look::kAmber,  "%.0f Hz",  120, 18'000, 700,  kByRatio};
// The filter's code divides by this value, so the least must stay above zero.
constexpr KnobDesign kResonance{"Resonance", look::kAmber,  "Q %.2f",   0.7, 2.2,    1.1};
constexpr KnobDesign kSweep    {"Sweep",     look::kAmber,  "%.1f oct", 0,   5,      2.5};
constexpr KnobDesign kAttack   {"Attack",    look::kTeal,   "%.0f ms",  1,   3000,   8,    kByRatio};
constexpr KnobDesign kDecay    {"Decay",     look::kTeal,   "%.0f ms",  10,  4000,   450,  kByRatio};
constexpr KnobDesign kSustain  {"Sustain",   look::kTeal,   "%.0f %%",  0,   100,    55};
constexpr KnobDesign kRelease  {"Release",   look::kTeal,   "%.0f ms",  5,   5000,   400,  kByRatio};
constexpr KnobDesign kVolume   {"Volume",    look::kSilver, "%.0f %%",  0,   100,    75};
// clang-format on

constexpr char kWelcome[] = "Play the letters or click the keys, and turn the knobs.\n \n"
                            "All this is made of what you see on the left. Double-click a grey frame to look inside; "
                            "Backspace leads out.";

void Fill(Recipe& root)
{
    // This one input goes to the programs, the keyboard and the voices, so a program change picks
    // a sound on the same connector that the notes come in by.
    const auto midi = root.Input(ConnectorType::Midi, {2, 4}, "MIDI");
    const Case frame(root, kPanel, {16, 62}, "Poly", "16 voices  ·  two oscillators  ·  four-pole low-pass",
                     "play the keys, the letters or a MIDI keyboard");
    frame.DrawKeyBed(kKeys);

    const Card oscillators(frame.panel, kOscillatorCard, {16, 8}, "Oscillators",
                           "Three knobs, and a display of the wave that they make.");
    const Knob blend = oscillators.AddKnob(0, kBlend), interval = oscillators.AddKnob(1, kInterval),
               detune = oscillators.AddKnob(2, kDetune);
    // The blend goes in as the knob's turn, while interval and detune go in as values, in
    // semitones and cents.
    AddWaveDisplay(oscillators.Face(), oscillators.Display(), blend.turn, interval.value, detune.value);

    const Card filter(frame.panel, kFilterCard, {56, 17}, "Filter",
                      "Three knobs, and a display of what the filter lets through.");
    const Knob cutoff = filter.AddKnob(0, kCutoff), resonance = filter.AddKnob(1, kResonance),
               sweep = filter.AddKnob(2, kSweep);
    // The sweep isn't passed on, so the curve shows the filter where the cutoff knob puts it, not
    // as the envelope opens it.
    AddFilterDisplay(filter.Face(), filter.Display(), cutoff.value, resonance.value);

    const Card envelope(frame.panel, kEnvelopeCard, {43, 51}, "Envelope",
                        "Four knobs, and a display of a note's course.");
    const Knob attack = envelope.AddKnob(0, kAttack), decay = envelope.AddKnob(1, kDecay),
               sustain = envelope.AddKnob(2, kSustain), release = envelope.AddKnob(3, kRelease);
    AddEnvelopeDisplay(envelope.Face(), envelope.Display(), attack.turn, decay.turn, sustain.turn, release.turn);

    const Card output(frame.panel, kOutputCard, {99, 51}, "Output", "The volume knob, and a wedge that grows with it.");
    const Knob volume = output.AddKnob(0, kVolume);
    AddVolumeDisplay(output.Face(), output.Display(), volume.turn);

    // The order is that of the columns in the table of programs, where a knob is known only by its
    // place here. Two knobs swapped would get each other's settings, and a new one needs a column
    // of its own.
    AddPrograms(frame.panel, kProgramWindow, {16, 42}, midi,
                {blend, interval, detune, cutoff, resonance, sweep, attack, decay, sustain, release, volume});
    AddKeyboard(frame.panel, kKeys, {16, 84}, midi);

    const Recipe voices = AddVoices(root, {117, 3});
    midi >> voices["MIDI"];
    for (const Card& card : {oscillators, filter, envelope, output})
        card >> voices;
    // The sound is mono, so both outputs carry the same signal.
    voices >> root.Output(ConnectorType::Mono, {134, 4}, "Left");
    voices >> root.Output(ConnectorType::Mono, {134, 10}, "Right");
    Remark(root, kWelcome, {118, 51}, 25);
}

// The file written is named after this source file, not after the title.
const Example example({.title = "Velomander Poly", .panelSize = {1016, 424}}, Fill);

} // namespace
