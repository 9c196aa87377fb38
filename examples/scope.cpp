// An oscilloscope and a spectrum analyser, with a generator to look at. It shows what goes to its output.

#include "kit/remark.h"
#include "panel/case.h"
#include "panel/look.h"
#include "writer/example.h"

#include "platform/text/text.h"

#include <cmath>

namespace {

constexpr SizeF kPanel{96, 64};
constexpr RectF kWaveCard{3, 8, 66, 22}, kSourceCard{71, 8, 22, 22}, kSpectrumCard{3, 32, 90, 29};
constexpr RectF kWave{4, 11, 64, 18}, kSpectrum{4, 35, 88, 25};
constexpr RectF kShape{2, 6.5f, 18, 3}, kFrequency{2, 14.5f, 18, 3}; // on their card

constexpr int kCaptured = 4096, kShown = 512; // samples
constexpr double kDecibels = 96;
constexpr double kGeneratorLevel = 0.25;

constexpr Stroke kGrid{{0xFF262B33}, 0.125f};
constexpr Lettering kScale{look::kDim, "Arial,1.2"};

/// What the drop list has chosen: one of three oscillators, or the input.
Recipe AddSource(const Recipe& root)
{
    const Recipe source = root.Module({36, 11}, "Source");
    const auto input = source.Input(ConnectorType::Mono, {}, "In");
    const auto selector = source.Input(ConnectorType::Int, {}, "Shape") >> source.Add(Kind::Selector);
    const Formula hertz = source.Input(ConnectorType::Float, {}, "Hertz"), rate = source.Add(Kind::SampleRate);
    const Formula frequency = Min(Max(2 * hertz / rate, 0), 1);

    int choice = 0;
    for (const Kind shape : {Kind::Sine, Kind::Triangle, Kind::Sawtooth})
        Formula::Apply(shape, {frequency}) * kGeneratorLevel >> selector[++choice];
    input >> selector[++choice];
    selector >> source.Output(ConnectorType::Mono, {}, "Out");
    return source;
}

void AddControls(const Painter& outer, const Recipe& source)
{
    const auto [module, panel] = outer.Nest("Controls", kSourceCard, {3, 18});
    const Painter back = panel.Tuck("Back");
    back.Box({0.5, 2.75, kSourceCard.width - 1, kSourceCard.height - 4}, look::kCard,
             1); // in the schematic, no card is behind it
    const auto field = [&](const RectF& place, const char* label) {
        back.Text(place.Moved({-0.4f, -2.8f}), {look::kSilver, "Arial,1.45", look::kFromLeft}, label);
        back.Box(place.Inflated(0.25f), look::kWell, 1);
    };

    field(kShape, "Shape");
    const auto shape = "Sine,Triangle,Sawtooth,Input" >> panel.DropList({kShape.x, kShape.Bottom()})["list"];
    panel.Click(kShape) >> shape["open"];
    shape.Holding(2)[1] >> module.Output(ConnectorType::Int, {}, "Shape");
    panel.Text(kShape, {look::kAmber, "Arial,2.4", look::kFromLeft}, shape);
    back.Text(kShape, {look::kDim, "Arial,1.4", look::kFromRight}, "▼ ");
    panel.RedrawOn(shape);

    field(kFrequency, "Frequency in Hz");
    const auto hertz = panel.Edit(kFrequency).Holding("220");
    Paint(look::kAmber) >> hertz["Text"];
    Paint(look::kWell) >> hertz["Back"];
    hertz[1] >> module.Output(ConnectorType::Float, {}, "Hertz");

    for (const char* name : {"Shape", "Hertz"})
        module[name] >> source[name];
}

/// A dark screen in a module of its own, and the samples as they arrive there.
std::pair<Painter, Formula> AddScreen(const Painter& panel, const char* name, const RectF& place, Point at,
                                      const Formula& samples)
{
    const auto [module, screen] = panel.Nest(name, place, at);
    const auto port = module.Input(ConnectorType::FloatArray, {}, "Samples");
    samples >> module["Samples"];
    screen.Box(RectF{0, 0, place.width, place.height}.Inflated(-0.1f), look::kWell, 1.2f);
    return {screen, port};
}

Ingredient AddGraph(const Painter& screen, const RectF& area, Colour colour, const Formula& values)
{
    const auto graph = values >> screen.Add(Kind::GraphLines)["Data"];
    Area{area} >> graph["Area"];
    Stroke{colour, 0.2f} >> graph["Pen"];
    return graph;
}

void AddWave(const Painter& panel, const Formula& captured)
{
    const auto [screen, samples] = AddScreen(panel, "Wave", kWave, {52, 22}, captured);
    const RectF plot = RectF{0, 0, kWave.width, kWave.height}.Inflated(-1);
    const auto [column, across] = screen.Repeated(8);
    column.Line(Area::Of(plot.x + plot.width * across, plot.y, 0, plot.height), kGrid);
    screen.Frame(plot, kGrid, 0.1f);
    screen.Line({plot.x, plot.Centre().y, plot.width, 0}, kGrid);

    // It starts at a peak, so that a steady tone stands still.
    const Formula early = Formula::Apply(Kind::FloatArraySection, {samples, kCaptured - kShown});
    const Formula shown =
        Formula::Apply(Kind::FloatArraySection, {samples, kShown, Formula::Apply(Kind::MaxFloatArray, {early})});
    Formula(1) >> AddGraph(screen, plot.Inflated(-0.5f), look::kTeal, Formula::Apply(Kind::Norm, {shown}))["Center"];
    screen.RedrawOn(samples);
}

/// The square of half a sine, which an analyser reckons once, when the file is loaded.
Formula HannWindow(const Recipe& module)
{
    const Formula sine = Formula(1.0 / kCaptured) >> module.Add(Kind::Sine);
    return Formula::Apply(Kind::SignalAnalyser, {sine * sine, kCaptured});
}

/// From 0 for the weakest that is shown to 1 for a sine of full scale.
Formula LevelsOf(const Formula& samples, const Formula& window)
{
    Formula levels = Formula::Apply(Kind::GraphFft, {Formula::Apply(Kind::MultiplyFloatArrayPair, {samples, window})});
    levels = Formula::Apply(Kind::FloatArraySection, {levels, kCaptured / 2 + 1});
    levels = Formula::Apply(Kind::MultiplyFloatArray, {levels, 4.0 / kCaptured * std::pow(10, kDecibels / 20)});
    levels = Formula::Apply(Kind::Decibel, {Formula::Apply(Kind::AddToFloatArray, {levels, 1})});
    return Formula::Apply(Kind::MultiplyFloatArray, {levels, 1 / kDecibels});
}

void AddSpectrum(const Painter& panel, const Formula& captured)
{
    const auto [screen, samples] = AddScreen(panel, "Spectrum", kSpectrum, {52, 47}, captured);
    const Recipe module = screen.GetModule();
    const RectF plot{0, 1, kSpectrum.width - 1, kSpectrum.height - 3.5f};

    const Painter levelScale = screen.Tuck("Levels"), pitchScale = screen.Tuck("Frequencies");
    for (int level = 0; level < kDecibels; level += 24) {
        const double y = plot.y + plot.height * level / kDecibels;
        levelScale.Line({plot.x + 1, y, plot.width - 1, 0}, kGrid);
        levelScale.Text({plot.Right() - 8, y, 8, 2}, {kScale.colour, kScale.font, look::kFromRight},
                        Format("%d dB", -level).c_str());
    }
    const Formula halfRate = Formula(pitchScale.GetModule().Add(Kind::SampleRate)) / 2;
    for (const int hertz : {100, 300, 1000, 3000, 10'000}) { // the axis spans ten octaves
        const Formula x = plot.Right() + plot.width / std::log10(1024) * Log10(hertz / halfRate);
        pitchScale.Line(Area::Of(x, plot.y, 0, plot.height), kGrid);
        pitchScale.Text(Area::Of(x - 4, plot.Bottom(), 8, 2.5), kScale,
                        (hertz < 1000 ? Format("%d Hz", hertz) : Format("%d kHz", hertz / 1000)).c_str());
    }

    const Formula levels = LevelsOf(samples, HannWindow(module));
    const auto fill = AddGraph(screen, plot, look::kAmber.WithAlpha(50), levels);
    Formula(1) >> fill["Mode"];
    for (const Ingredient graph : {fill, AddGraph(screen, plot, look::kAmber, levels)})
        Formula(1) >> graph["Log"];
    screen.RedrawOn(samples); // linked last, so it hears when all is reckoned
}

void Fill(Recipe& root)
{
    const Painter panel = Painter::Panel(root, kPanel, {5, 60});
    const Painter back = panel.Tuck("Back", {18, 58});
    panel.Broadcast({18, 66});
    DrawCase(back, kPanel, "Scope", "512 samples from a peak  ·  4,096-point spectrum", "25 pictures a second");
    DrawCard(back, kWaveCard, "WAVE");
    DrawCard(back, kSourceCard, "SOURCE");
    DrawCard(back, kSpectrumCard, "SPECTRUM");

    const Recipe source = AddSource(root);
    root.Input(ConnectorType::Mono, {3, 11}, "In") >> source["In"];
    source >> root.Output(ConnectorType::Mono, {112, 11}, "Left");
    source >> root.Output(ConnectorType::Mono, {112, 16}, "Right");
    AddControls(panel, source);

    const auto captured = source >> root.Add(Kind::MonoToGraph, {40, 36});
    root.Add(Kind::Int, {22, 45}).Holding(kCaptured).Sized({10, 2}) >> captured[1];
    root.Add(Kind::Ticker25, {26, 50}) >> captured[2];
    AddWave(panel, captured);
    AddSpectrum(panel, captured);
    Remark(root, "An oscilloscope and a spectrum analyser, with a generator to look at. See it under Panel.", {3, 3},
           120);
}

const Example example({.title = "Velomander Scope", .panelSize = {768, 512}}, Fill);

} // namespace
