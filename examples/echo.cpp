// An effect with its own panel: a ping-pong echo. Each repeat comes from the other side, softer and duller.

#include "synth/case.h"
#include "synth/displays.h"
#include "synth/knob.h"
#include "synth/look.h"
#include "writer/example.h"

namespace {

constexpr SizeF kPanel{64, 39};
constexpr RectF kRepeatsCard{3, 8, 22, 27.6f}, kToneCard{27, 8, 20, 27.6f}, kMixCard{49, 8, 12, 27.6f};

// A Delay holds 262,143 samples, so the longest time fits up to 192 kHz.
// clang-format off
//                                                                  least  most    usual
constexpr KnobDesign kTime    {"Time",     look::kTeal,   "%.0f ms", 20,  1200,   375,  KnobDesign::kExponential};
constexpr KnobDesign kFeedback{"Feedback", look::kTeal,   "%.0f %%", 0,   95,     60};
constexpr KnobDesign kTone    {"Tone",     look::kAmber,  "%.0f Hz", 500, 18'000, 5000, KnobDesign::kExponential};
constexpr KnobDesign kMix     {"Mix",      look::kSilver, "%.0f %%", 0,   100,    35};
// clang-format on

/// No frequency is raised, so the loop can't run away.
constexpr double kFlatQ = 0.7;
constexpr int kSamplesToGlide = 512;

Formula Smoothed(const Formula& percent)
{
    return Formula::Apply(Kind::Glide, {percent / 100, kSamplesToGlide});
}

/// A low-pass and a delay line.
Recipe AddRepeat(const Recipe& parent, const char* name)
{
    const Recipe repeat = parent.Module({}, name);
    const auto filter = repeat.Input(ConnectorType::Mono, {}, "In") >> repeat.Add(Kind::BiquadFilter);
    const Formula milliseconds = repeat.Input(ConnectorType::Float, {}, "Time");
    const Formula hertz = repeat.Input(ConnectorType::Float, {}, "Tone");
    const Formula rate = repeat.Add(Kind::SampleRate);
    2 * hertz / rate >> filter["Cutoff"];
    Formula(kFlatQ) >> filter["Res"];

    // What reads a Delay is computed before it, and so adds one sample.
    const auto delay = filter >> repeat.Add(Kind::Delay);
    (milliseconds * rate / 1000 - 1) >> delay["NS"];
    delay >> repeat.Output(ConnectorType::Mono, {}, "Out");
    return repeat;
}

Recipe AddEcho(const Recipe& parent)
{
    const Recipe echo = parent.Module({}, "Echo");
    const Formula left = echo.Input(ConnectorType::Mono, {}, "Left"),
                  right = echo.Input(ConnectorType::Mono, {}, "Right");
    const Recipe ping = AddRepeat(echo, "Ping"), pong = AddRepeat(echo, "Pong");
    for (const char* name : {"Time", "Tone"}) {
        const auto control = echo.Input(ConnectorType::Float, {}, name);
        control >> ping[name];
        control >> pong[name];
    }

    const Formula feedback = Smoothed(echo.Input(ConnectorType::Float, {}, "Feedback"));
    ((left + right) * 0.5 + feedback * pong["Out"]) >> ping["In"];
    (feedback * ping["Out"]) >> pong["In"];

    const Formula wet = Smoothed(echo.Input(ConnectorType::Float, {}, "Mix")), dry = 1 - wet;
    (dry * left + wet * ping["Out"]) >> echo.Output(ConnectorType::Mono, {}, "Left");
    (dry * right + wet * pong["Out"]) >> echo.Output(ConnectorType::Mono, {}, "Right");
    return echo;
}

void Fill(Recipe& root)
{
    const Painter panel = Painter::Panel(root, kPanel);
    DrawCase(panel, kPanel, "Echo", "ping-pong", "a new time starts afresh");
    DrawCard(panel, kRepeatsCard, "REPEATS");
    DrawCard(panel, kToneCard, "TONE");
    DrawCard(panel, kMixCard, "OUTPUT");

    const Knob time = AddKnob(panel, KnobOf(kRepeatsCard, 0), kTime);
    const Knob feedback = AddKnob(panel, KnobOf(kRepeatsCard, 1), kFeedback);
    AddRepeatsDisplay(panel, DisplayOf(kRepeatsCard), time.turn, feedback.value);
    const Knob tone = AddKnob(panel, KnobOf(kToneCard, 0) + PointF{4, 0}, kTone);
    AddFilterDisplay(panel, DisplayOf(kToneCard), tone.value, kFlatQ);
    const Knob mix = AddKnob(panel, KnobOf(kMixCard, 0), kMix);
    AddVolumeDisplay(panel, DisplayOf(kMixCard), mix.turn);

    root.Add(Kind::PresetManager) >> root.WirelessOut(ConnectorType::Preset, {}, ""); // for a host to turn the knobs

    const Recipe echo = AddEcho(root);
    time.value >> echo["Time"];
    feedback.value >> echo["Feedback"];
    tone.value >> echo["Tone"];
    mix.value >> echo["Mix"];
    for (const char* side : {"Left", "Right"}) {
        root.Input(ConnectorType::Mono, {}, side) >> echo[side];
        echo[side] >> root.Output(ConnectorType::Mono, {}, side);
    }
}

const Example example({.title = "Velomander Echo", .panelSize = {512, 312}}, Fill);

} // namespace
