// An effect with its own panel: a ping-pong echo. Each repeat comes from the other side, softer and duller.

#include "kit/remark.h"
#include "panel/case.h"
#include "panel/displays.h"
#include "panel/knob.h"
#include "panel/look.h"
#include "writer/example.h"

namespace {

constexpr SizeF kPanel{64, 39};
constexpr RectF kRepeatsCard{3, 8, 22, 28}, kToneCard{27, 8, 20, 28}, kMixCard{49, 8, 12, 28};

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

Formula Smoothed(Ingredient percent)
{
    const Recipe smooth = Around(percent).Module({}, "Smooth");
    Remark(smooth, "From percent to a share of 1, which glides so that a turn of the knob makes no steps.");
    const Formula share = Formula(smooth.Input(ConnectorType::Float, {}, "Percent")) / 100;
    Formula::Apply(Kind::Glide, {share, kSamplesToGlide}) >> smooth.Output(ConnectorType::Mono, {}, "Share");
    percent >> smooth["Percent"];
    return smooth;
}

Recipe AddRepeat(const Recipe& parent, const char* name)
{
    const Recipe repeat = parent.Module({}, name);
    Remark(repeat, "One repeat: a low-pass and a delay line.");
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
    const Recipe echo = parent.Module({96, 4}, "Echo");
    echo.Sized({14, 3});
    Remark(echo, "Ping feeds Pong, and Pong feeds Ping: each repeat comes from the other side, softer and duller.");
    const Formula left = echo.Input(ConnectorType::Mono, {}, "Left"),
                  right = echo.Input(ConnectorType::Mono, {}, "Right");
    const Recipe ping = AddRepeat(echo, "Ping"), pong = AddRepeat(echo, "Pong");
    const auto control = [&](const char* name) { return echo.Input(ConnectorType::Float, {}, name); };
    const auto time = control("Time"), percentKept = control("Feedback"), tone = control("Tone");
    for (const Recipe& repeat : {ping, pong}) {
        time >> repeat["Time"];
        tone >> repeat["Tone"];
    }

    const Formula feedback = Smoothed(percentKept);
    ((left + right) * 0.5 + feedback * pong["Out"]) >> ping["In"];
    (feedback * ping["Out"]) >> pong["In"];

    const Formula wet = Smoothed(control("Mix")), dry = 1 - wet;
    (dry * left + wet * ping["Out"]) >> echo.Output(ConnectorType::Mono, {}, "Left");
    (dry * right + wet * pong["Out"]) >> echo.Output(ConnectorType::Mono, {}, "Right");
    return echo;
}

void Fill(Recipe& root)
{
    const Case frame(root, kPanel, {5, 66}, "Echo", "ping-pong", "a new time starts afresh");

    const Card repeats(frame.panel, kRepeatsCard, {14, 14}, "Repeats", "How soon and how loud the sound returns.");
    const Knob time = repeats.AddKnob(0, kTime), feedback = repeats.AddKnob(1, kFeedback);
    AddRepeatsDisplay(repeats.Face(), repeats.Display(), time.turn, feedback.value);

    const Card tone(frame.panel, kToneCard, {44, 22}, "Tone", "How much duller each repeat is.");
    AddFilterDisplay(tone.Face(), tone.Display(), tone.AddKnob(0.4f, kTone).value, kFlatQ);

    const Card output(frame.panel, kMixCard, {73, 28}, "Output", "How much of the sound is echo.");
    AddVolumeDisplay(output.Face(), output.Display(), output.AddKnob(0, kMix).turn);
    // For a host to turn the knobs.
    root.Add(Kind::PresetManager, {44, 62}) >> root.WirelessOut(ConnectorType::Preset, {60, 63}, "");

    const Recipe echo = AddEcho(root);
    for (const Card& card : {repeats, tone, output})
        card >> echo;
    for (int row = 3; const char* side : {"Left", "Right"}) {
        root.Input(ConnectorType::Mono, {3, row}, side) >> echo[side];
        echo[side] >> root.Output(ConnectorType::Mono, {116, row}, side);
        row += 5;
    }
    Remark(root, "A ping-pong echo. Double-click the frame of Echo to see the sound, or any other to see its knobs.",
           {76, 64}, 46);
}

const Example example({.title = "Velomander Echo", .panelSize = {512, 312}}, Fill);

} // namespace
