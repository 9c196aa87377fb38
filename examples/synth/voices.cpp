#include "voices.h"

#include "../kit/formula.h"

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

/// Two sawtooths. The second is half a period late and upside down, so that in tune it hollows the first out to a
/// square.
Formula AddOscillators(const Formula& frequency, const Formula& blend, const Formula& semitones)
{
    const Formula first = Formula::Apply(Kind::Sawtooth, {frequency});
    const Formula second = Formula::Apply(Kind::Sawtooth, {frequency * Power(2, semitones / 12), 0.5});
    return first - second * blend;
}

} // namespace

Recipe AddVoices(const Recipe& parent)
{
    const Recipe voices = parent.Module({}, "Voices");
    const auto midi = voices.Input(ConnectorType::Midi, {}, "MIDI");
    const auto control = [&](const char* name) -> Formula { return voices.Input(ConnectorType::Float, {}, name); };
    const Formula rate = voices.Add(Kind::SampleRate);
    const Formula samplesPerMillisecond = rate / 1000;

    // Everything from here to Poly to Mono runs once for each note, four notes to a register.
    const auto allocator = midi >> voices.Add(Kind::MidiToVoices);
    Formula(kMostVoices) >> allocator["Max"];
    const auto note = allocator >> voices.Add(Kind::VoicesToPoly);

    const Formula blend = control("Blend") / 100, interval = control("Interval");
    const Formula wave = AddOscillators(note["Freq"], blend, interval + control("Detune") / 100);

    const auto envelope = voices.Add(Kind::Adsr);
    control("Attack") * samplesPerMillisecond >> envelope["A"];
    control("Decay") * samplesPerMillisecond >> envelope["D"];
    control("Sustain") / 100 >> envelope["S"];
    control("Release") * samplesPerMillisecond >> envelope["R"];
    "true" >> envelope["Hold"]; // the voice lives until its release has ended

    // At the envelope's peak the filter is opened by the sweep.
    const auto filter = wave >> voices.Add(Kind::Code, {}, "Low-pass").Holding(kLowPass).Sized({48, 46});
    const Formula closed = control("Cutoff") / rate;
    const Formula opening = closed * (Power(2, control("Sweep")) - 1);
    (closed + opening * envelope * envelope) >> filter["cutoff"];
    control("Resonance") >> filter["q"];

    const auto sum = Formula(filter["out"]) * envelope * note["Vel"] >> voices.Add(Kind::PolyToMono);

    const Formula volume = control("Volume") / 100;
    const Formula gain = Formula::Apply(Kind::Glide, {kLoudestVoice * volume * volume, kSamplesToGlide});
    sum* gain >> voices.Output(ConnectorType::Mono);
    return voices;
}
