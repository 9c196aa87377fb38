/*
 * Builds the sound path of a synthesizer with several voices. The allocator turns MIDI into a
 * pitch and a velocity for each voice. The pitch drives two oscillators, whose wave goes through
 * the filter and is multiplied by the envelope and then by the velocity. The envelope is used
 * twice, to open the filter and to shape the loudness. Poly to Mono then adds the voices up, and
 * the volume is applied once, to the sum.
 */
#include "voices.h"

#include "../kit/remark.h"
#include "../kit/voice_stages.h"
#include "model/wiring/link.h"

namespace {

constexpr int kMostVoices = 16;
/// At full volume: it leaves room for both hands.
constexpr double kLoudestVoice = 0.17;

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

Ingredient AddOscillators(const Recipe& voices, const Formula& pitch)
{
    const Stage stage(voices, {46, 34}, "Oscillators",
                      "Two sawtooths. The second is half a period late and upside down, so that in tune it hollows the "
                      "first out to a square.");
    const Formula frequency = stage.Signal(pitch, "Freq");
    const Formula blend = stage.Control("Blend", 33) / 100, interval = stage.Control("Interval", 38);
    // In semitones: a detune of 7 cents adds 0.07. At interval 0 the second sawtooth then runs at
    // 2^(0.07 / 12) = 1.004 times the first, so 440 Hz meets 441.8 Hz.
    const Formula semitones = interval + stage.Control("Detune", 43) / 100;
    const Formula first = Formula::Apply(Kind::Sawtooth, {frequency});
    const Formula second = Formula::Apply(Kind::Sawtooth, {frequency * Power(2, semitones / 12), 0.5});
    return stage.Gives(first - second * blend);
}

Ingredient AddFilter(const Recipe& voices, const Formula& wave, const Formula& envelope)
{
    const Stage stage(voices, {64, 48}, "Filter",
                      "A low-pass in the DSP code language: click into it and type. At the envelope's peak it is "
                      "opened by the sweep.");
    const auto filter =
        stage.Signal(wave, "In") >> stage.Add(Kind::Code, {}, "Low-pass").Holding(kLowPass).Sized({60, 54});
    const Formula closed = stage.Control("Cutoff", 48) / stage.Add(Kind::SampleRate);
    stage.Control("Resonance", 53) >> filter["q"];
    // Only the part above the closed cutoff, so that a full envelope adds up to closed x 2^sweep.
    // With 700 Hz and 2.5 octaves the peak is 3960 Hz. At half the envelope, the square leaves a
    // quarter of the opening, which gives about 1515 Hz.
    const Formula opening = closed * (Power(2, stage.Control("Sweep", 58)) - 1);
    const Formula level = stage.Signal(envelope, "Envelope");
    (closed + opening * level * level) >> filter["cutoff"];
    return stage.Gives(filter["out"]);
}

} // namespace

Recipe AddVoices(const Recipe& parent, Point at)
{
    const Recipe voices = parent.Module(at, "Voices");
    voices.Sized({13, 3});
    Remark(voices, "The sound. Each note gets a voice, and all that is linked in white runs once for each voice, four "
                   "to a register. Poly to Mono adds them up.");

    const auto note = AddAllocator(voices, kMostVoices) >> voices.Add(Kind::VoicesToPoly, {32, 12});

    const auto wave = AddOscillators(voices, note["Freq"]), envelope = AddEnvelope(voices);
    const auto shaped = AddFilter(voices, wave, envelope) >> voices.Add(Kind::StreamMultiply, {78, 65});
    envelope >> shaped[1];
    const auto struck = note["Vel"] >> voices.Add(Kind::StreamMultiply, {85, 64});
    // The link made just above is the one found here, so this has to follow it. The writer routes
    // only links without bends, so this one stays as it is laid.
    struck->In(0).Links().front()->BendPoints().Add({74, 30}); // clear of the stages
    shaped >> struck[1];
    const Stage volume = AddVolume(voices, {101, 78}, kLoudestVoice, {"Sound"});
    struck >> voices.Add(Kind::PolyToMono, {92, 66}) >> volume >> voices.Output(Mono, {116, 79});
    return voices;
}
