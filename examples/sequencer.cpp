// A step sequencer whose tune is a text. Rule components read it, a ticker walks through it, and the synth's voices
// play it. The pieces are in sequencer/.

#include "kit/remark.h"
#include "panel/case.h"
#include "panel/displays.h"
#include "panel/look.h"
#include "sequencer/controls.h"
#include "sequencer/reader.h"
#include "sequencer/stepper.h"
#include "synth/voices.h"
#include "writer/example.h"

namespace {

constexpr SizeF kPanel{74, 57};
constexpr RectF kTuneField{3, 8, 68, 4}, kStepsDisplay{3, 13, 68, 13};
constexpr RectF kClockCard{3, 27, 22, 28}, kFilterCard{26, 27, 32, 28}, kOutputCard{59, 27, 12, 28};
constexpr RectF kPlayButton{1, 3.5f, 20, 4}, kBounceButton{1, 8.5f, 20, 4};

constexpr char kTune[] = "A2 A3 - E3 | G3 - C4 A3 | F2 F3 - C3 | G2 D3 B3 E4";

constexpr auto kByRatio = KnobDesign::kExponential;

// clang-format off
//                                                                    least  most    usual
constexpr KnobDesign kStep     {"Step",      look::kTeal,   "%.0f0 ms", 6,   40,     14,   KnobDesign::kStepped};
constexpr KnobDesign kLength   {"Length",    look::kTeal,   "%.0f %%",  5,   95,     60};
constexpr KnobDesign kCutoff   {"Cutoff",    look::kAmber,  "%.0f Hz",  120, 18'000, 450,  kByRatio};
constexpr KnobDesign kResonance{"Resonance", look::kAmber,  "Q %.2f",   0.7, 2.2,    1.5};
constexpr KnobDesign kSweep    {"Sweep",     look::kAmber,  "%.1f oct", 0,   5,      3};
constexpr KnobDesign kVolume   {"Volume",    look::kSilver, "%.0f %%",  0,   100,    90};
// clang-format on

/// The voices, with a plucked sound in the place of the knobs that this panel lacks.
Recipe AddSound(const Recipe& root, Point at)
{
    const Recipe sound = root.Module(at, "Sound");
    const Recipe voices = AddVoices(sound, {40, 4});
    sound.Input(ConnectorType::Midi, {4, 2}, "MIDI") >> voices["MIDI"];
    int row = 2;
    for (const char* name : {"Cutoff", "Resonance", "Sweep", "Volume"})
        sound.Input(ConnectorType::Float, {4, row += 5}, name) >> voices[name];
    for (const auto& [name, value] :
         {std::pair("Blend", 50), {"Detune", 6}, {"Attack", 2}, {"Decay", 160}, {"Sustain", 30}, {"Release", 90}})
        sound.Add(Kind::Float, {18, row += 6}, name).Holding(value) >> voices[name];
    voices >> sound.Output(ConnectorType::Mono, {60, 4});
    return sound;
}

void Fill(Recipe& root)
{
    const Case frame(root, kPanel, {4, 86}, "Steps", "click the tune to change it", "Enter plays the new one");
    const Recipe reader = AddReader(root, {78, 4});
    AddTuneField(frame.panel, kTuneField, {2, 4}, kTune) >> reader;

    const Card clock(frame.panel, kClockCard, {2, 22}, "Clock", "Two buttons, the time of a step, and a note's share.");
    const Recipe face = clock.Module();
    clock.AddKnob(0, kStep);
    clock.AddKnob(1, kLength);
    AddButton(clock.Face(), kPlayButton, {44, 50}, "Play", true) >>
        face.Output(ConnectorType::Boolean, {100, 50}, "Play");
    AddButton(clock.Face(), kBounceButton, {44, 60}, "Bounce", false) >>
        face.Output(ConnectorType::Boolean, {100, 60}, "Bounce");

    const Recipe stepper = AddStepper(root, {85, 20}), player = AddPlayer(root, {102, 29});
    const Recipe steps = AddStepsDisplay(frame.panel, kStepsDisplay, {95, 4});
    for (const Recipe& module : {stepper, player, steps})
        reader["Notes"] >> module["Notes"];
    for (const Recipe& module : {player, steps})
        stepper >> module["Position"];
    reader["Readable"] >> steps["Readable"];
    for (const char* name : {"Step", "Play", "Bounce"})
        face[name] >> stepper[name];
    for (const char* name : {"Step", "Length"})
        face[name] >> player[name];

    const Card filter(frame.panel, kFilterCard, {44, 47}, "Filter", "What the filter lets through.");
    const Knob cutoff = filter.AddKnob(0, kCutoff), resonance = filter.AddKnob(1, kResonance);
    filter.AddKnob(2, kSweep);
    AddFilterDisplay(filter.Face(), filter.Display(), cutoff.value, resonance.value);
    const Card output(frame.panel, kOutputCard, {96, 62}, "Output", "The volume knob.");
    AddVolumeDisplay(output.Face(), output.Display(), output.AddKnob(0, kVolume).turn);
    root.Add(Kind::PresetManager, {44, 86}) >> root.WirelessOut(ConnectorType::Preset, {60, 87}, "");

    const Recipe sound = AddSound(root, {130, 45});
    player >> sound["MIDI"];
    filter >> sound;
    output >> sound;
    sound >> root.Output(ConnectorType::Mono, {148, 44}, "Left");
    sound >> root.Output(ConnectorType::Mono, {148, 50}, "Right");
    Remark(root,
           "A step sequencer. Double-click Reader for the rules that read the tune, and Stepper for the ticker that "
           "walks through it.",
           {118, 68}, 46);
}

const Example example({.title = "Velomander Steps", .panelSize = {592, 456}}, Fill);

} // namespace
