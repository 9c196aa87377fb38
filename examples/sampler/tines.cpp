#include "tines.h"

#include "engine/offline/wave.h"
#include "platform/files/archive.h"
#include "platform/files/files.h"
#include "platform/text/text.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int kRate = 32'000;
constexpr int kLoopStart = kRate / 2;

struct KeyZone {
    int low, centre, high;
};

struct VelocityLayer {
    const char* name;
    int low, high;
    double brightness;
};

constexpr KeyZone kZones[] = {{0, 48, 53}, {54, 60, 65}, {66, 72, 127}};
constexpr VelocityLayer kLayers[] = {{"soft", 0, 79, 0.9}, {"hard", 80, 127, 2.4}};

/// One sine bends the phase of another, less and less, until from the loop's start on every cycle is the same.
Wave Strike(int note, double brightness)
{
    constexpr int kAboutALoop = 4000;
    const double cycle = kRate / (440 * std::exp2((note - 69) / 12.0)), cycles = std::round(kAboutALoop / cycle);
    const int loopLength = std::lround(cycles * cycle);

    ArchiveWriter samples;
    for (int frame = 0; frame < kLoopStart + loopLength; ++frame) {
        const double angle = 2 * std::numbers::pi * cycles * frame / loopLength;
        const double fresh = std::max(0.0, 1 - static_cast<double>(frame) / kLoopStart);
        for (const int side : {-1, 1}) {
            const double body = brightness * (0.4 + 0.6 * fresh * fresh) * std::sin(angle);
            const double tine = 0.08 * brightness * std::pow(fresh, 8) * std::sin(14 * angle + side);
            samples.WriteI16(std::lround(INT16_MAX * (0.55 + 0.4 * fresh * fresh) * std::sin(angle + body + tine)));
        }
    }
    return {kRate, 2, SampleType::Int16LSB, samples.Written()};
}

} // namespace

std::string WriteTines()
{
    const std::string folder = "tines/";
    CreateFolders(folder);

    std::string text = Format("<group> loop_mode=loop_continuous loop_start=%d\n", kLoopStart);
    for (const KeyZone& zone : kZones) {
        for (const VelocityLayer& layer : kLayers) {
            const std::string name = Format("%s%d.wav", layer.name, zone.centre);
            const Wave wave = Strike(zone.centre, layer.brightness);
            WriteFile(folder + name, MakeWaveFile(wave));
            text += Format("<region> sample=%s lokey=%d hikey=%d pitch_keycenter=%d lovel=%d hivel=%d loop_end=%d\n",
                           name.c_str(), zone.low, zone.high, zone.centre, layer.low, layer.high, wave.Frames());
        }
    }
    WriteFile(folder + "tines.sfz", AsBytes(text));
    return folder + "tines.sfz";
}
