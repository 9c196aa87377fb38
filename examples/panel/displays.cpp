#include "displays.h"

#include "../kit/remark.h"
#include "look.h"

namespace {

constexpr Point kBesideKnobs{44, 17}, kAmidFourKnobs{44, 37};
constexpr float kMargin = 1;
constexpr float kBarPitch = 0.5f, kBarWidth = 0.3f, kCapHeight = 0.3f;

/// A port for a value from outside, and that value within.
Formula Take(const Painter& screen, const Formula& outside, const char* name)
{
    const auto port = screen.Take(outside, name);
    screen.RedrawOn(port);
    return port;
}

/// A row of bars whose heights, from 0 to 1, are a function of their places, from 0 to 1.
void DrawBars(const Painter& screen, SizeF size, Colour colour, const std::function<Formula(const Formula&)>& heightAt)
{
    const RectF plot = DrawWell(screen, size);
    const auto [bar, place] = screen.Repeated(plot.width / kBarPitch);
    const Formula height = kCapHeight + (plot.height - kCapHeight) * Min(Max(heightAt(place), 0), 1);
    const Formula left = plot.x + 0.1 + plot.width * place, top = plot.Bottom() - height;
    bar.Box(Area::Of(left, top, kBarWidth, height), colour.WithAlpha(70));
    bar.Box(Area::Of(left, top, kBarWidth, kCapHeight), colour);
}

} // namespace

RectF DrawWell(const Painter& screen, SizeF size)
{
    const RectF plot = RectF{0, 0, size.width, size.height}.Inflated(-kMargin);
    screen.Box(plot.Inflated(kMargin - 0.1f), look::kWell, 1.2f);
    return plot;
}

void AddWaveDisplay(const Painter& panel, const RectF& place, const Formula& blend, const Formula& semitones,
                    const Formula& cents)
{
    constexpr int kPeriods = 2;

    const auto [display, screen] = panel.Nest("Wave display", place, kBesideKnobs);
    Remark(display, "A Draw Loop paints a row of bars, each as high as the wave at its place.");
    const Formula share = Take(screen, blend, "Blend"), interval = Take(screen, semitones, "Interval");
    // Detuned waves drift apart. This is how they stand a few periods later.
    const Formula ratio = Power(2, interval / 12), lag = 0.5 + Take(screen, cents, "Detune") / 150;
    const auto saw = [](const Formula& phase) { return 0.5 - (phase - WholePart(phase)); };

    DrawBars(screen, place.GetSize(), look::kViolet, [&](const Formula& x) {
        const Formula phase = kPeriods * x;
        return 0.5 + (saw(phase) - share * saw(phase * ratio + lag)) / (1 + share);
    });
}

void AddFilterDisplay(const Painter& panel, const RectF& place, const Formula& hertz, const Formula& resonance)
{
    constexpr double kLowest = 40, kHighest = 20'000;
    constexpr double kFloorDecibels = -36, kCeilingDecibels = 16;

    const auto [display, screen] = panel.Nest("Filter display", place, kBesideKnobs);
    Remark(display, "A Draw Loop paints a row of bars, each as high as the filter's level at its frequency.");
    const Formula cutoff = Take(screen, hertz, "Cutoff"), q = Take(screen, resonance, "Q");

    DrawBars(screen, place.GetSize(), look::kAmber, [&](const Formula& x) {
        const Formula ratio = kLowest * Power(kHighest / kLowest, x) / cutoff;
        const Formula real = 1 - ratio * ratio, imaginary = ratio / q;
        const Formula decibels = -20 * Log10(real * real + imaginary * imaginary); // of two equal sections
        return (decibels - kFloorDecibels) / (kCeilingDecibels - kFloorDecibels);
    });
}

void AddEnvelopeDisplay(const Painter& panel, const RectF& place, const Formula& attack, const Formula& decay,
                        const Formula& sustain, const Formula& release)
{
    constexpr double kLongestStage = 0.27, kShortestStage = 0.01;

    const auto [display, screen] = panel.Nest("Envelope display", place, kAmidFourKnobs);
    Remark(display, "A Draw Loop paints a row of bars, each as high as the envelope at its time.");
    const auto widthOf = [&](const Formula& turn, const char* name) {
        return kShortestStage + kLongestStage * Take(screen, turn, name);
    };
    const Formula a = widthOf(attack, "Attack"), d = widthOf(decay, "Decay"), s = Take(screen, sustain, "Sustain"),
                  r = widthOf(release, "Release");

    DrawBars(screen, place.GetSize(), look::kTeal, [&](const Formula& x) {
        const Formula rising = x / a;
        const Formula falling = Max(1 - (1 - s) * (x - a) / d, s);
        const Formula released = Min((1 - x) / r, 1);
        return Min(rising, falling) * released;
    });
}

void AddVolumeDisplay(const Painter& panel, const RectF& place, const Formula& volume)
{
    const auto [display, screen] = panel.Nest("Volume display", place, kBesideKnobs);
    Remark(display, "A Draw Loop paints a row of bars, each as high as its place times the volume.");
    const Formula level = Take(screen, volume, "Volume");
    DrawBars(screen, place.GetSize(), look::kSilver, [&](const Formula& x) { return x * level; });
}

void AddRepeatsDisplay(const Painter& panel, const RectF& place, const Formula& time, const Formula& percentKept)
{
    constexpr int kPairs = 12;
    constexpr double kWidth = 0.45, kClosest = 0.7, kFurthest = 4;

    const auto [display, screen] = panel.Nest("Repeats display", place, kBesideKnobs);
    Remark(display, "A Draw Loop paints a row of bars, each as high as the repeat that falls there.");
    const Formula pitch = kClosest + (kFurthest - kClosest) * Take(screen, time, "Time");
    const Formula kept = Take(screen, percentKept, "Feedback") / 100;
    const RectF plot = DrawWell(screen, place.GetSize());
    const double middle = plot.y + plot.height / 2;

    const auto [pair, share] = screen.Repeated(kPairs);
    for (const int side : {0, 1}) {
        const Formula number = 2 * kPairs * share + side;
        const Formula left = plot.x + pitch * number;
        const Formula width = Min(Max(plot.Right() - left, 0), kWidth);
        const Formula height = kCapHeight + (plot.height / 2 - kCapHeight) * Power(kept, number);
        pair.Box(Area::Of(left, side == 0 ? middle - height : middle, width, height), look::kTeal);
    }
}
