// A sampler with its own panel. This page lays the panel out and wires its knobs; the pieces are in sampler/.

#include "kit/remark.h"
#include "panel/case.h"
#include "panel/displays.h"
#include "panel/keyboard.h"
#include "panel/knob.h"
#include "panel/look.h"
#include "sampler/instrument.h"
#include "sampler/tines.h"
#include "sampler/voices.h"
#include "writer/example.h"

namespace {

constexpr SizeF kPanel{96, 53};
constexpr RectF kInstrumentCard{3, 8, 32, 28}, kEnvelopeCard{37, 8, 42, 28}, kOutputCard{81, 8, 12, 28};
constexpr RectF kKeys{3, 39, 90, 12};

constexpr auto kByRatio = KnobDesign::kExponential;

// clang-format off
//                                                                least  most    usual
constexpr KnobDesign kAttack {"Attack",  look::kTeal,   "%.0f ms",  1,   3000,   1,    kByRatio};
constexpr KnobDesign kDecay  {"Decay",   look::kTeal,   "%.0f ms",  10,  8000,   2500, kByRatio};
constexpr KnobDesign kSustain{"Sustain", look::kTeal,   "%.0f %%",  0,   100,    35};
constexpr KnobDesign kRelease{"Release", look::kTeal,   "%.0f ms",  5,   5000,   200,  kByRatio};
constexpr KnobDesign kVolume {"Volume",  look::kSilver, "%.0f %%",  0,   100,    75};
// clang-format on

void Fill(Recipe& root)
{
    const auto midi = root.Input(ConnectorType::Midi, {2, 3}, "MIDI");
    const Case frame(root, kPanel, {16, 50}, "Sampler", "32 voices  ·  key and velocity zones  ·  loops",
                     "play the keys, the letters or a MIDI keyboard");
    frame.DrawKeyBed(kKeys);

    const Card instrument(frame.panel, kInstrumentCard, {16, 8}, "Instrument",
                          "A button that asks for a file, the module that reads it, and a map of its zones.");
    AddInstrument(instrument, WriteTines());

    const Card envelope(frame.panel, kEnvelopeCard, {54, 20}, "Envelope",
                        "Four knobs, and a display of a note's course.");
    const Knob attack = envelope.AddKnob(0, kAttack), decay = envelope.AddKnob(1, kDecay),
               sustain = envelope.AddKnob(2, kSustain), release = envelope.AddKnob(3, kRelease);
    AddEnvelopeDisplay(envelope.Face(), envelope.Display(), attack.turn, decay.turn, sustain.turn, release.turn);

    const Card output(frame.panel, kOutputCard, {103, 38}, "Output",
                      "The volume knob, and a wedge that grows with it.");
    AddVolumeDisplay(output.Face(), output.Display(), output.AddKnob(0, kVolume).turn);

    AddKeyboard(frame.panel, kKeys, {16, 76}, midi);
    // For a host to turn the knobs.
    root.Add(Kind::PresetManager, {54, 56}) >> root.WirelessOut(ConnectorType::Preset, {70, 57}, "");

    const Recipe voices = AddSamplerVoices(root, {117, 2});
    midi >> voices["MIDI"];
    for (const Card& card : {instrument, envelope, output})
        card >> voices;
    voices["Left"] >> root.Output(ConnectorType::Mono, {135, 3}, "Left");
    voices["Right"] >> root.Output(ConnectorType::Mono, {135, 9}, "Right");
    Remark(root,
           "A sampler. It comes with an electric piano, and opens any SFZ instrument in its place. The samples are "
           "saved with the schematic.",
           {121, 50}, 22);
}

const Example example({.title = "Velomander Sampler", .panelSize = {768, 424}}, Fill);

} // namespace
