#include "knob.h"

#include "../kit/remark.h"
#include "components/io/presets/program_parameter.h"
#include "look.h"

#include <cmath>

namespace {

constexpr SizeF kSize{10, 13};
constexpr PointF kCentre{5, 4.6f};
constexpr double kStartAngle = 135, kSweep = 270;
constexpr double kSquaresForAFullTurn = 25;
constexpr int kHideAndHoldPointer = 1;

RectF Circle(float radius, float drop = 0)
{
    return RectF{kCentre.x, kCentre.y + drop, 0, 0}.Inflated(radius);
}

double TurnOf(double value, const KnobDesign& design)
{
    if (design.taper == KnobDesign::kExponential)
        return std::log(value / design.least) / std::log(design.most / design.least);
    return (value - design.least) / (design.most - design.least);
}

Formula ValueOf(const Formula& turn, const KnobDesign& design)
{
    if (design.taper == KnobDesign::kExponential)
        return design.least * Power(design.most / design.least, turn);
    const Formula above = (design.most - design.least) * turn;
    return design.least + (design.taper == KnobDesign::kStepped ? WholePart(above + 0.5) : above);
}

/// The value as components count it: frequencies in halves of the sample rate, times in samples, shares from 0 to 1.
Formula ForInputs(const Recipe& knob, const Formula& value, const KnobDesign& design)
{
    const std::string_view unit = std::string_view(design.format).substr(std::string_view(design.format).find('f') + 1);
    if (unit == " Hz")
        return 2 * value / knob.Add(Kind::SampleRate);
    if (unit == " ms")
        return value * knob.Add(Kind::SampleRate) / 1000;
    return unit == " %%" ? value / 100 : value;
}

/// The knob's turn from 0 to 1, which the mouse changes, and so do programs and hosts by the parameter.
Ingredient AddParameter(const Painter& hand, double usualTurn)
{
    const Recipe module = hand.GetModule();
    const auto parameter = module.WirelessIn(ConnectorType::Preset, {}, "") >> module.Add(Kind::VstParameter);
    const auto mouse = hand.Mouse(Circle(4.4f));
    const auto drag = mouse >> module.Add(Kind::YDragAccumulate);
    Formula(1) >> drag["max"];
    Formula(-1 / kSquaresForAFullTurn) >> drag["scale"];
    Formula(kHideAndHoldPointer) >> drag["curs"];

    const auto usual = Formula(usualTurn) >> module.Add(Kind::FloatSampleAndHold, {}, "Usual");
    usual.Record(static_cast<float>(usualTurn)); // as after a double click
    Formula::Apply(Kind::FloatSwitch, {parameter, usual}) >> drag["set"];
    (mouse >> module.Add(Kind::MouseLeftDoubleClick))[2] >> usual[1];
    drag >> parameter["Value"];
    drag[4] >> parameter["Rec"];
    Formula(usualTurn) >> parameter["Def"];
    drag >> module.Output(ConnectorType::Float, {}, "Turn");
    return parameter;
}

void Draw(const Painter& face, const Formula& turn, Colour colour)
{
    const Formula sweep = kSweep * turn;
    face.Box({0, 0, kSize.width, kSize.height}, look::kCard, 1); // for its pale letters, wherever it is copied to
    face.Arc(Circle(3.9f), {look::kWell, 0.55f}, kStartAngle, kSweep);
    face.Arc(Circle(3.9f), {colour, 0.55f}, kStartAngle, sweep);

    face.Disc(Circle(3.15f, 0.35f), Colour{0x70000000});
    face.Blend(Circle(2.95f), "ellipse", {0xFF737B88}, {0xFF1E2126});
    face.Blend(Circle(2.65f), "ellipse", {0xFF4B525D}, {0xFF30353D});
    face.Rotated(kCentre, kStartAngle + sweep)
        .Box({kCentre.x + 0.9, kCentre.y - 0.19, 1.5, 0.38}, look::kSilver, 0.38f);
}

} // namespace

Knob AddKnob(const Painter& panel, PointF topLeft, const KnobDesign& design, int order, Point at)
{
    const auto [knob, face] = panel.Nest("", {topLeft.x, topLeft.y, kSize.width, kSize.height}, at);
    Remark(knob, "A knob. Type another name into the box Name, and change the numbers on the way to Value for another "
                 "range. Dragging adds up to a turn from 0 to 1, which a program or a host can also set.");
    const auto name = knob.Add(Kind::String, {}, "Name").Holding(design.name);
    const Painter hand = face.Tuck("Hand");
    const auto parameter = AddParameter(hand, TurnOf(design.usual, design));
    parameter.As<ProgramParameter>().SetOrder(order);
    const Formula turn = hand.GetModule()["Turn"], value = ValueOf(turn, design);

    const auto readOut = value >> knob.Add(Kind::FormatString);
    design.format >> readOut["Format"];

    hand.Take(name, "Name", ConnectorType::String) >> parameter["Name"];
    hand.Take(readOut, "Text", ConnectorType::String) >> parameter["Disp"];

    const Painter picture = face.Tuck("Picture");
    const Formula shown = picture.Take(turn, "Turn");
    Draw(picture, shown, design.colour);
    picture.Text({0, 8.7, kSize.width, 2}, look::kLabel, picture.Take(name, "Name", ConnectorType::String));
    picture.Text({0, 10.6, kSize.width, 2}, {design.colour, "Arial,1.3"},
                 picture.Take(readOut, "Text", ConnectorType::String));
    picture.RedrawOn(shown);

    ForInputs(knob, value, design) >> knob.Output(ConnectorType::Float, {}, "Value");
    value >> knob.Output(ConnectorType::Float, {}, "Shown");
    turn >> knob.Output(ConnectorType::Float, {}, "Turn");
    return {knob["Shown"], knob["Turn"], design, parameter};
}

void Knob::SetPrograms(const std::vector<double>& values) const
{
    parameter->L2R_SetNProgs(values.size(), 0);
    for (int program = 0; const double setting : values)
        parameter.As<ProgramParameter>().SetStored(program++, static_cast<float>(TurnOf(setting, design)));
}
