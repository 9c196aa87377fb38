#include "voices.h"

#include "../kit/formula.h"
#include "../kit/remark.h"
#include "keyboard.h"
#include "model/wiring/link.h"

namespace {

constexpr int kMostVoices = 16;
/// At full volume: it leaves room for both hands.
constexpr double kLoudestVoice = 0.17;
constexpr int kSamplesToGlide = 512;

/// The stock Biquad Filter would click, by as much as 15 dB, when a short attack flings it open.
constexpr const char* kLowPass = R"(// Two state-variable sections.
streamin in;
streamin cutoff; // of the sample rate
streamin q;
streamout out;

float w, g, gain, band, low;
float band1, low1, band2, low2;
float tiny = 1e-20; // keeps denormals away

w = min(3.14159 * cutoff, 1.4);
g = w * (15 - w*w) / (15 - 6*w*w); // tan w
gain = 1 / (1 + g * (g + 1/q));

band = gain * (band1 + g * (in - low1));
low = low1 + g*band;
band1 = 2*band - band1 + tiny;
low1 = 2*low - low1;

band = gain * (band2 + g * (low - low2));
out = low2 + g*band;
band2 = 2*band - band2 + tiny;
low2 = 2*out - low2;
)";

using enum ConnectorType;

/// One stage of a voice, as a module within Voices.
class Stage : public Recipe {
public:
    Stage(const Recipe& voices, Point at, const char* name, const char* remark) : Recipe(voices.Module(at, name))
    {
        Sized({12, 3});
        Remark(*this, remark);
    }

    Formula Signal(const Formula& outside, const char* name) const
    {
        const auto port = Input(Stream, {}, name);
        outside >> (*this)[name];
        return port;
    }

    /// A knob's value, from a port of Voices that is added in this row.
    Formula Control(const char* name, int row) const
    {
        const auto port = Input(Float, {}, name);
        Around(*this).Input(Float, {4, row}, name) >> (*this)[name];
        return port;
    }

    Ingredient Gives(const Formula& result) const
    {
        result >> Output(Stream);
        return *this;
    }
};

Ingredient AddOscillators(const Recipe& voices, const Formula& pitch)
{
    const Stage stage(voices, {46, 34}, "Oscillators",
                      "Two sawtooths. The second is half a period late and upside down, so that in tune it hollows the "
                      "first out to a square.");
    const Formula frequency = stage.Signal(pitch, "Freq");
    const Formula blend = stage.Control("Blend", 33) / 100, interval = stage.Control("Interval", 38);
    const Formula semitones = interval + stage.Control("Detune", 43) / 100;
    const Formula first = Formula::Apply(Kind::Sawtooth, {frequency});
    const Formula second = Formula::Apply(Kind::Sawtooth, {frequency * Power(2, semitones / 12), 0.5});
    return stage.Gives(first - second * blend);
}

Ingredient AddEnvelope(const Recipe& voices)
{
    const Stage stage(voices, {46, 65}, "Envelope",
                      "The ADSR counts in samples. With Hold, a voice lives until its release has ended.");
    const Formula samplesPerMillisecond = Formula(stage.Add(Kind::SampleRate)) / 1000;
    const auto envelope = stage.Add(Kind::Adsr);
    stage.Control("Attack", 63) * samplesPerMillisecond >> envelope["A"];
    stage.Control("Decay", 68) * samplesPerMillisecond >> envelope["D"];
    stage.Control("Sustain", 73) / 100 >> envelope["S"];
    stage.Control("Release", 78) * samplesPerMillisecond >> envelope["R"];
    "true" >> envelope["Hold"];
    return stage.Gives(envelope);
}

Ingredient AddFilter(const Recipe& voices, const Formula& wave, const Formula& envelope)
{
    const Stage stage(voices, {64, 48}, "Filter",
                      "A low-pass in the DSP code language: click into it and type. At the envelope's peak it is "
                      "opened by the sweep.");
    stage->SetZoom(7);
    const auto filter =
        stage.Signal(wave, "In") >> stage.Add(Kind::Code, {}, "Low-pass").Holding(kLowPass).Sized({52, 54});
    const Formula closed = stage.Control("Cutoff", 48) / stage.Add(Kind::SampleRate);
    stage.Control("Resonance", 53) >> filter["q"];
    const Formula opening = closed * (Power(2, stage.Control("Sweep", 58)) - 1);
    const Formula level = stage.Signal(envelope, "Envelope");
    (closed + opening * level * level) >> filter["cutoff"];
    return stage.Gives(filter["out"]);
}

Ingredient AddVolume(const Recipe& voices, const Formula& sum)
{
    const Stage stage(voices, {101, 78}, "Volume",
                      "The square of the knob's value, gliding so that a turn makes no steps.");
    const Formula sound = stage.Signal(sum, "In"), volume = stage.Control("Volume", 83) / 100;
    return stage.Gives(sound * Formula::Apply(Kind::Glide, {kLoudestVoice * volume * volume, kSamplesToGlide}));
}

} // namespace

Recipe AddVoices(const Recipe& parent, Point at)
{
    const Recipe voices = parent.Module(at, "Voices");
    voices.Sized({13, 3});
    Remark(voices, "The sound. Each note gets a voice, and all that is linked in white runs once for each voice, four "
                   "to a register. Poly to Mono adds them up.");

    const auto allocator = voices.Input(Midi, {4, 13}, "MIDI") >> voices.Add(Kind::MidiToVoices, {20, 12});
    voices.WirelessIn(Midi, {4, 18}, kKeysChannel) >> allocator;
    voices.Add(Kind::Int, {4, 24}, "Most voices").Holding(kMostVoices).Sized({10, 2}) >> allocator["Max"];
    const auto note = allocator >> voices.Add(Kind::VoicesToPoly, {32, 12});

    const auto wave = AddOscillators(voices, note["Freq"]), envelope = AddEnvelope(voices);
    const auto shaped = AddFilter(voices, wave, envelope) >> voices.Add(Kind::StreamMultiply, {78, 65});
    envelope >> shaped[1];
    const auto struck = note["Vel"] >> voices.Add(Kind::StreamMultiply, {85, 64});
    struck->In(0).Links().front()->BendPoints().Add({74, 30}); // clear of the stages
    shaped >> struck[1];
    AddVolume(voices, struck >> voices.Add(Kind::PolyToMono, {92, 66})) >> voices.Output(Mono, {116, 79});
    return voices;
}
