/// A panel of 500 drawing components, fifty knobs of ten each, while one knob turns. A hundred redraws a second in a
/// tenth of a core leave 1 ms for each redraw of the changed area.

#include "components/factory.h"
#include "model/messages/draw_request.h"
#include "model/recipe.h"
#include "model/synth.h"
#include "platform/drawing/graphics.h"
#include "platform/drawing/image.h"
#include "platform/text/text.h"
#include "ratios.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kColumns = 10;
constexpr int kRows = 5;
constexpr int kKnobSide = 10; // grid squares
constexpr int kZoom = 8;

constexpr Rect kWholePanel = Rect{0, 0, kColumns, kRows}.Scaled(kKnobSide * kZoom);
constexpr Rect kFirstKnob = Rect{0, 0, 1, 1}.Scaled(kKnobSide * kZoom);

/// Answers the Float that turns the knob. `frame` is what moves it to its place: a GUI Object keeps a redraw away from
/// all that lies within, a Translate has each shape look for itself.
Ingredient AddKnob(const Recipe& knob, Kind frame, Point at)
{
    const auto text = [&](std::string value) { return knob.Add(Kind::String).Holding(std::move(value)); };

    Ingredient chain = knob.Input(ConnectorType::View) >> knob.Add(frame);
    if (frame == Kind::Translate) {
        knob.Add(Kind::Float).Holding(at.x) >> chain[1];
        knob.Add(Kind::Float).Holding(at.y) >> chain[2];
    } else {
        text(Format("%d,%d,%d,%d", at.x, at.y, kKnobSide, kKnobSide)) >> chain[1];
    }

    const auto paint = [&](Kind kind, std::initializer_list<std::string> inputs) {
        chain = chain >> knob.Add(kind);
        for (int in = 1; const std::string& input : inputs)
            text(input) >> chain[in++];
        return chain;
    };
    paint(Kind::LinearGradient, {"0.2,0.2,9.6,9.6", "rect", "(255:60:64:72)", "(255:40:42:48)", "90"});
    paint(Kind::RoundRectangle, {"0.25,0.25,9.5,9.5", "(255:128:128:128),0.125"});
    paint(Kind::Text, {"0,0.4,10,1.5", "White", Format("Cutoff %d", at.x), "Arial,1.2,bold"});
    paint(Kind::Arc, {"2,2.2,6,6", "Black,0.4", "135", "270"});
    const Ingredient valueArc = paint(Kind::Arc, {"2,2.2,6,6", "(255:255:160:48),0.4", "135"});
    paint(Kind::FilledEllipse, {"2.9,3.2,4.4,4.4", "(128:0:0:0)"});
    paint(Kind::SunburstGradient, {"2.8,3,4.4,4.4", "ellipse", "White", "(255:128:128:128)", "4.4", "4.4"});
    paint(Kind::Ellipse, {"2.8,3,4.4,4.4", "Black,0.125"});
    const Ingredient readout = paint(Kind::Text, {"0,8.2,10,1.5", "White"});
    const Ingredient rotate = chain = chain >> knob.Add(Kind::Rotate);
    text("5") >> rotate["ox"];
    text("5.2") >> rotate["oy"];
    paint(Kind::Line, {"4.5,5.7,-0.9,0.9", "Black,0.3"});

    const Ingredient angle = knob.Add(Kind::Float).Holding(100);
    angle >> valueArc["SweepA"];
    angle >> rotate["angle"];
    angle >> readout["Text"];
    return angle;
}

void PanelRedraw(benchmark::State& state, Kind frame, Rect area)
{
    CSynth synth(GetComponentFactory());
    const Recipe panel(synth);
    const Ingredient gui = panel.Add(Kind::ModuleGui);
    std::vector<Ingredient> angles;
    for (int i = 0; i < kColumns * kRows; ++i) {
        const Recipe knob = panel.Module();
        angles.push_back(AddKnob(knob, frame, Point{i % kColumns, i / kColumns} * kKnobSide));
        gui >> knob;
    }

    Image backBuffer(kWholePanel.GetSize());
    for (int step = 0; auto _ : state) {
        // Every step reads differently, so the read-out is always laid out anew.
        angles.front().Holding(++step % 27'000 / 100.0);
        Graphics graphics(backBuffer, area);
        graphics.Clear(kTransparent);
        gui->Out(0).Draw(synth.NewTriggerId(), {graphics, kZoom, {}, ToRectF(area)});
    }
    if (backBuffer.Pixel(area.Right() - kZoom, area.Bottom() - kZoom).Alpha() == 0)
        state.SkipWithError("the panel was not painted");
}

BENCHMARK_CAPTURE(PanelRedraw, whole, Kind::GuiObject, kWholePanel)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PanelRedraw, one_knob, Kind::GuiObject, kFirstKnob)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PanelRedraw, one_knob_flat, Kind::Translate, kFirstKnob)->Unit(benchmark::kMillisecond);

const Ratio kNested("redrawing one knob of fifty, against the whole panel", "PanelRedraw/one_knob",
                    "PanelRedraw/whole");
const Ratio kFlat("the same where the knobs have no views of their own", "PanelRedraw/one_knob_flat",
                  "PanelRedraw/whole");

} // namespace
