#include "voice_stages.h"

#include "../panel/keyboard.h"

Ingredient AddAllocator(const Recipe& voices, int mostVoices)
{
    const auto allocator =
        voices.Input(ConnectorType::Midi, {4, 13}, "MIDI") >> voices.Add(Kind::MidiToVoices, {20, 12});
    voices.WirelessIn(ConnectorType::Midi, {4, 18}, kKeysChannel) >> allocator;
    return voices.Add(Kind::Int, {4, 24}, "Most voices").Holding(mostVoices).Sized({10, 2}) >> allocator["Max"];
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

Stage AddVolume(const Recipe& voices, Point at, double loudest, std::initializer_list<const char*> channels)
{
    constexpr int kSamplesToGlide = 512;
    const Stage stage(voices, at, "Volume", "The square of the knob's value, gliding so that a turn makes no steps.");
    std::vector<Ingredient> sounds;
    for (const char* name : channels)
        sounds.push_back(stage.Input(ConnectorType::Stream, {}, name));
    const Formula volume = stage.Control("Volume", 83) / 100;
    const Formula gain = Formula::Apply(Kind::Glide, {loudest * volume * volume, kSamplesToGlide});
    for (const Ingredient sound : sounds)
        (sound * gain) >> stage.Output(ConnectorType::Stream, {}, sound->GetLabel());
    return stage;
}
