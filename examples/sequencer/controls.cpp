#include "controls.h"

#include "../kit/remark.h"
#include "../panel/displays.h"
#include "../panel/look.h"

using Type = ConnectorType;

namespace {

/// A host saves what is at its second input with the song.
Ingredient AddMemory(const Recipe& module, const char* name)
{
    const auto memory = module.WirelessIn(Type::Preset, {}, "") >> module.Add(Kind::VstPresetString);
    name >> memory["Name"];
    return memory;
}

} // namespace

Recipe AddTuneField(const Painter& panel, const RectF& place, Point at, const char* tune)
{
    const auto [field, face] = panel.Nest("Tune", place, at);
    const auto edit = face.Edit(DrawWell(face, place.GetSize())).Holding(tune);
    Paint(look::kAmber) >> edit["Text"];
    Paint(look::kWell) >> edit["Back"];
    "true" >> edit["Trig"];

    const auto memory = AddMemory(field, "Tune");
    edit[1] >> memory[1];
    memory >> edit["Set"];
    memory >> field.Output(Type::String);
    return field;
}

Recipe AddStepsDisplay(const Painter& panel, const RectF& place, Point at)
{
    constexpr double kSemitones = 24, kMarkHeight = 0.8, kGap = 0.15;

    const auto [display, screen] = panel.Nest("Steps", place, at);
    Remark(display, "A loop draws a mark for each note, so far below the highest as it is lower.");
    const auto notes = display.Input(Type::FloatArray, {}, "Notes");
    const auto readable = display.Input(Type::Boolean, {}, "Readable");
    const auto position = display.Input(Type::Int, {}, "Position");
    const RectF plot = DrawWell(screen, place.GetSize());
    const Formula width = plot.width / Max(notes, 1);
    screen.Box(Area::Of(plot.x + width * Max(position, 0), plot.y, width, plot.height), look::kTeal.WithAlpha(50));

    const auto [mark, index] = screen.Counted(notes);
    const Formula note = Formula::Apply(Kind::FloatArrayGetAt, {notes, index, index});
    const auto highest = notes >> display.Add(Kind::MaxFloatArray);
    const Formula top = plot.y + (plot.height - kMarkHeight) * Min((highest[1] - note) / kSemitones, 1);
    mark.Box(Area::Of(plot.x + kGap + width * index, top, width - 2 * kGap, kMarkHeight),
             {look::kTeal, 255 * Min(note, 1)});

    const auto complaint = display.Add(Kind::StringSelect);
    "The rest is no tune: write notes like C4 or F#2, and - for a rest." >> complaint[0];
    readable >> complaint[2];
    screen.Text({plot.x, plot.Bottom() - 2, plot.width, 2}, {look::kAmber, "Arial,1.4", look::kFromRight}, complaint);
    screen.RedrawOn(position);
    screen.RedrawOn(readable);
    return display;
}

Recipe AddButton(const Painter& panel, const RectF& place, Point at, const char* name, bool on)
{
    const auto [button, face] = panel.Nest(name, place, at);
    const RectF whole = DrawWell(face, place.GetSize()).Inflated(0.6f);
    const auto memory = AddMemory(button, name);
    const Formula isOn = WholePart(memory); // which holds a text
    const auto choice = (1 - isOn) >> button.Add(Kind::FloatSampleAndHold).Record(static_cast<float>(on));
    face.Click(whole) >> choice[1];
    choice >> memory[1];

    face.Box(whole, {look::kTeal, 110 * isOn}, 1);
    face.Text(whole, look::kLabel, name);
    face.RedrawOn(isOn);
    isOn >> button.Output(Type::Boolean);
    return button;
}
