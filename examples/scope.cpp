// An oscilloscope and a spectrum analyser, with a generator to look at. It shows what goes to its output.

#include "kit/remark.h"
#include "synth/case.h"
#include "synth/look.h"
#include "writer/example.h"

#include "platform/text/text.h"

#include <cmath>

namespace {

constexpr SizeF kPanel{96, 64};
constexpr RectF kWaveCard{3, 8, 66, 22}, kSourceCard{71, 8, 22, 22}, kSpectrumCard{3, 32, 90, 29};
constexpr RectF kWave{4, 11, 64, 18}, kSpectrum{4, 35, 88, 25};
constexpr RectF kShape{73, 14.5f, 18, 3}, kFrequency{73, 22.5f, 18, 3};

constexpr int kCaptured = 4096, kShown = 512; // samples
constexpr double kDecibels = 96;
constexpr double kGeneratorLevel = 0.25;

constexpr Stroke kGrid{{0xFF262B33}, 0.125f};
constexpr Lettering kScale{look::kDim, "Arial,1.2"};

/// What the drop list has chosen: one of three oscillators, or the input.
Recipe AddSource(const Recipe& root)
{
    const Recipe source = root.Module({}, "Source");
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

void AddControls(const Painter& panel, const Recipe& source)
{
    const auto field = [&](const RectF& place, const char* label) {
        panel.Text(place.Moved({-0.4f, -2.8f}), {look::kSilver, "Arial,1.45", look::kFromLeft}, label);
        panel.Box(place.Inflated(0.25f), look::kWell, 1);
    };
    const Recipe root = Around(source);

    field(kShape, "Shape");
    const auto shape = "Sine,Triangle,Sawtooth,Input" >> panel.Add(Kind::DropListControl)["list"];
    Formula(kShape.x) >> shape["x"];
    Formula(kShape.Bottom()) >> shape["y"];
    (panel.Mouse(kShape) >> root.Add(Kind::MouseLeftDown))[2] >> shape["open"];
    shape.Holding(2)[1] >> source["Shape"];
    panel.Text(kShape, {look::kAmber, "Arial,2.4", look::kFromLeft}, shape);
    panel.Text(kShape, {look::kDim, "Arial,1.4", look::kFromRight}, "▼ ");
    panel.RedrawOn(shape);

    field(kFrequency, "Frequency in Hz");
    const auto hertz = panel.Add(Kind::EditControl).Holding("220");
    Area{kFrequency} >> hertz["Area"];
    Paint(look::kAmber) >> hertz["Text"];
    Paint(look::kWell) >> hertz["Back"];
    hertz[1] >> source["Hertz"];
}

/// A dark screen in a module of its own, and the samples as they arrive there.
std::pair<Painter, Formula> AddScreen(const Painter& panel, const char* name, const RectF& place,
                                      const Formula& samples)
{
    const auto [module, screen] = panel.Nest(name, place);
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
    const auto [screen, samples] = AddScreen(panel, "Wave", kWave, captured);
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
    const auto [screen, samples] = AddScreen(panel, "Spectrum", kSpectrum, captured);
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
    const Painter panel = Painter::Panel(root, kPanel);
    const Painter back = panel.Tuck("Back");
    DrawCase(back, kPanel, "Scope", "512 samples from a peak  ·  4,096-point spectrum", "25 pictures a second");
    DrawCard(back, kWaveCard, "WAVE");
    DrawCard(back, kSourceCard, "SOURCE");
    DrawCard(back, kSpectrumCard, "SPECTRUM");

    const Recipe source = AddSource(root);
    root.Input(ConnectorType::Mono, {}, "In") >> source["In"];
    source >> root.Output(ConnectorType::Mono, {}, "Left");
    source >> root.Output(ConnectorType::Mono, {}, "Right");
    AddControls(panel, source);

    const Formula captured = Formula::Apply(Kind::MonoToGraph, {source, kCaptured, root.Add(Kind::Ticker25)});
    AddWave(panel, captured);
    AddSpectrum(panel, captured);
    Remark(root, "An oscilloscope and a spectrum analyser, with a generator to look at. See it under Panel.");
}

const Example example({.title = "Velomander Scope", .panelSize = {768, 512}}, Fill);

} // namespace
