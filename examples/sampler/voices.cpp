#include "voices.h"

#include "../kit/remark.h"
#include "../kit/voice_stages.h"
#include "instrument.h"
#include "platform/text/text.h"

namespace {

constexpr int kMostVoices = 32;
/// At full volume: it leaves room for both hands.
constexpr double kLoudestVoice = 0.25;

constexpr const char* kPlayhead = R"(streamin step; streamin length;
streamin loopStart; streamin loopEnd;
streamin loopMode;
streamout here; streamout next;
streamout blend; streamout level;

// One float would lose the pitch in a long wave.
float frame, fraction, carry, loop;

loop = (loopEnd - loopStart) & (loopMode > 1);
here = frame;
next = frame + 1 - (loop & ((frame + 1) >= loopEnd));
blend = fraction;
level = 1 & (frame < length);

fraction = fraction + step;
carry = rndint(fraction - 0.5);
fraction = fraction - carry;
frame = frame + carry;
frame = frame - (loop & (frame >= loopEnd));
)";

Recipe AddZoneLookUp(const Recipe& parent)
{
    constexpr const char* kNames[] = {"pitch_keycenter", "transpose", "tune",    "rate",
                                      "length",          "loopstart", "loopend", "loopmode"};
    constexpr int kEvery1024thSample = 10; // the first of a voice is one of them

    const Recipe lookUp = parent.Module({}, "Zone");
    Remark(lookUp, "Each array becomes a mem, in which a voice reads its zone's entry as if it were a sample.");
    const auto arrays = Extract(lookUp.Input(ConnectorType::Bus, {}, "Zones"), kNames);
    const auto zone = lookUp.Input(ConnectorType::Poly, {}, "Number");
    for (int index = 0; index < std::ssize(kNames); ++index) {
        const auto mem = arrays[index] >> lookUp.Add(Kind::IntArrayToMem);
        Formula::Apply(Kind::WaveReadHop, {mem, zone, kEvery1024thSample}) >>
            lookUp.Output(ConnectorType::Poly, {}, kNames[index]);
    }
    return lookUp;
}

Recipe AddPlayer(const Recipe& parent)
{
    const Recipe player = parent.Module({70, 38}, "Player");
    player.Sized({14, 3});
    Remark(player, "The playhead moves through a voice's wave at its pitch. The frames on either side of it are read, "
                   "and blended.");
    const auto waves = player.Input(ConnectorType::MemArray, {}, "Waves");
    const Recipe zone = AddZoneLookUp(player);
    player.Input(ConnectorType::Bus, {}, "Zones") >> zone["Zones"];
    const auto number = player.Input(ConnectorType::Poly, {}, "Zone");
    number >> zone["Number"];

    // Note 57 is 220 Hz, and Pitch to Freq counts in halves of the sample rate.
    const Formula pitch = player.Input(ConnectorType::Poly, {}, "Pitch");
    const Formula semitones = pitch - zone["pitch_keycenter"] + zone["transpose"] + Formula(zone["tune"]) / 100;
    const Formula step = Formula::Apply(Kind::PitchToFreq, {57 + semitones}) * zone["rate"] / 440;

    const auto playhead = player.Add(Kind::Code, {}, "Playhead").Holding(kPlayhead).Sized({70, 46});
    step >> playhead["step"];
    for (const char* name : {"length", "loopStart", "loopEnd", "loopMode"})
        zone[ToLower(name)] >> playhead[name];

    const auto read = [&](const char* frame) {
        const auto reader = waves >> player.Add(Kind::WaveArrayRead);
        number >> reader["WIndex"];
        return playhead[frame] >> reader["Index"];
    };
    const Ingredient here = read("here"), next = read("next");
    for (int side = 0; const char* name : {"Left", "Right"}) {
        const Formula from = here[side], to = next[side++];
        ((from + (to - from) * playhead["blend"]) * playhead["level"]) >> player.Output(ConnectorType::Poly, {}, name);
    }
    return player;
}

} // namespace

Recipe AddSamplerVoices(const Recipe& parent, Point at)
{
    const Recipe voices = parent.Module(at, "Voices");
    voices.Sized({13, 3});
    Remark(voices,
           "The sound. Layer tags each note with the number of its zone, or with -1, which no wave has. The player "
           "runs once for each voice, and Poly to Mono adds them up.");

    constexpr int kNewVoice = 5; // a wave has a beginning, even when its key is struck again
    const auto allocator =
        voices.Add(Kind::String, {4, 29}).Holding("true") >> AddAllocator(voices, kMostVoices)[kNewVoice];
    const Recipe player = AddPlayer(voices);
    voices.Input(ConnectorType::MemArray, {4, 43}, "Waves") >> player["Waves"];
    const auto zones = voices.Input(ConnectorType::Bus, {4, 48}, "Zones");
    zones >> player["Zones"];

    const auto layers = allocator >> voices.Add(Kind::VoiceFilterLayer, {42, 12});
    const auto limits = Extract(zones, std::array{"lokey", "hikey", "lovel", "hivel"}, Point{28, 32});
    for (int limit = 0; limit < limits->OutputCount(); ++limit)
        limits[limit] >> layers[1 + limit];
    const auto note = layers >> voices.Add(Kind::VoicesToPoly, {54, 12});
    note["Voice Tag"] >> player["Zone"];
    note["Pitch"] >> player["Pitch"];

    const auto level = note["Vel"] >> voices.Add(Kind::StreamMultiply, {76, 64});
    AddEnvelope(voices) >> level[1];
    const Stage volume = AddVolume(voices, {110, 76}, kLoudestVoice, {"Left", "Right"});
    for (int row = 48; const char* side : {"Left", "Right"}) {
        const auto shaped = player[side] >> voices.Add(Kind::StreamMultiply, {92, row});
        level >> shaped[1];
        shaped >> voices.Add(Kind::PolyToMono, {100, row + 1}) >> volume[side];
        volume[side] >> voices.Output(ConnectorType::Mono, {128, row + 28}, side);
        row += 6;
    }
    return voices;
}
