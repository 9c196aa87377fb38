#include "voices.h"

#include "../kit/formula.h"

namespace {

constexpr int kMostVoices = 16;
/// At full volume: it leaves room for both hands.
constexpr double kLoudestVoice = 0.3;
constexpr int kSamplesToGlide = 512;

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

    const auto envelope = voices.Add(Kind::Adsr);
    control("Attack") * samplesPerMillisecond >> envelope["A"];
    control("Decay") * samplesPerMillisecond >> envelope["D"];
    control("Sustain") / 100 >> envelope["S"];
    control("Release") * samplesPerMillisecond >> envelope["R"];
    "true" >> envelope["Hold"]; // the voice lives until its release has ended

    // The filter counts frequencies in halves of the sample rate. At the envelope's peak it is opened by the sweep.
    const auto filter = note["Freq"] >> voices.Add(Kind::Sawtooth) >> voices.Add(Kind::BiquadFilter);
    const Formula closed = 2 * control("Cutoff") / rate;
    const Formula opening = closed * (Power(2, control("Sweep")) - 1);
    (closed + opening * envelope * envelope) >> filter["Cutoff"];
    control("Q") >> filter["Res"];

    const auto sum = Formula(filter) * envelope * note["Vel"] >> voices.Add(Kind::PolyToMono);

    const Formula volume = control("Volume") / 100;
    const Formula gain = Formula::Apply(Kind::Glide, {kLoudestVoice * volume * volume, kSamplesToGlide});
    sum* gain >> voices.Output(ConnectorType::Mono);
    return voices;
}
