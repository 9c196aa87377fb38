/// A polyphonic voice as a schematic, against the same voice written by hand: a wavetable saw through the low-pass,
/// with one envelope on cutoff and level. "instructions" counts those for one sample of four voices.

#include "hand_written_voices.h"
#include "instruction_count.h"
#include "ratios.h"

#include "asm/backend/translation.h"
#include "asm/tables/shared_tables.h"
#include "components/factory.h"
#include "support/sound/voice_patch.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

namespace {

using Buffer = std::array<float, HandWrittenVoices::kFrames>;

constexpr HandWrittenVoices::Sound kSound{
    .attack = 300, .decay = 700, .sustain = 0.6f, .release = 500, .cutoff = 0.4f, .resonance = 1.5f};

/// All different, and spread over the keyboard.
int NoteOf(int voice)
{
    return (60 + 37 * voice) % kPitchTableSize;
}

class Schematic {
public:
    enum class Starts { Together, Apart };
    enum class Guest { None, PolyDisplay, FirstChannel, ClockCycles, Frames };

    explicit Schematic(int voiceCount, Starts starts = Starts::Together, Guest guest = Guest::None)
        : m_voiceCount(voiceCount)
    {
        const Recipe& root = m_patch.root;
        const Ingredient envelope = m_patch.Envelope({kSound.attack, kSound.decay, kSound.sustain, kSound.release});
        const Ingredient filter = root.Add(Kind::BiquadFilter);
        m_patch.voices["Freq"] >> root.Add(Kind::Sawtooth) >> filter;
        m_patch.Product(envelope, m_patch.Float(kSound.cutoff)) >> filter["Cutoff"];
        m_patch.Float(kSound.resonance) >> filter["Res"];
        Ingredient sound = m_patch.Product(filter, envelope);
        if (guest == Guest::PolyDisplay)
            sound = sound >> root.Add(Kind::PolyDisplay);
        if (guest == Guest::ClockCycles)
            sound = sound >> root.Add(Kind::ClockCycles);
        if (guest == Guest::Frames)
            sound = sound >> root.Add(Kind::PolyToFrame) >> root.Add(Kind::FrameToPoly);
        if (guest == Guest::FirstChannel)
            envelope >> root.Add(Kind::FirstChannelPolyToMono) >> m_patch.output[1];
        sound >> m_patch.mix;
        root.Finish();

        for (int voice = 0; voice < voiceCount; ++voice) {
            m_patch.NoteOn(NoteOf(voice));
            if (starts == Starts::Apart)
                m_patch.Play(1 + m_random() % 500);
        }
    }

    void ReleaseAll()
    {
        for (int voice = 0; voice < m_voiceCount; ++voice)
            m_patch.NoteOff(NoteOf(voice));
    }

    void Render(Buffer& out) { m_output.Render(out, m_unused); }

private:
    int m_voiceCount;
    std::mt19937 m_random;
    CSynth m_synth{GetComponentFactory()};
    VoicePatch m_patch{Recipe(m_synth)};
    TestOutput& m_output = m_patch.output.As<TestOutput>();
    Buffer m_unused;
};

/// As in real playing, where the processes are not in step.
struct Apart : Schematic {
    explicit Apart(int voiceCount) : Schematic(voiceCount, Starts::Apart) {}
};

template <Schematic::Guest guest>
struct With : Schematic {
    explicit With(int voiceCount) : Schematic(voiceCount, Starts::Together, guest) {}
};
using WithDisplay = With<Schematic::Guest::PolyDisplay>;
using WithFirstChannel = With<Schematic::Guest::FirstChannel>;
using WithClockCycles = With<Schematic::Guest::ClockCycles>;
using WithFrames = With<Schematic::Guest::Frames>;

struct Untranslated {
    ScopedValue<bool> guard = backend::WithoutTranslation();
};

struct Plain : Untranslated, Schematic {
    using Schematic::Schematic;
};

struct ByHand : HandWrittenVoices {
    explicit ByHand(int voiceCount) : HandWrittenVoices(kSound, Frequencies(voiceCount)) {}

    static std::vector<float> Frequencies(int voiceCount)
    {
        std::vector<float> frequencies;
        for (int voice = 0; voice < voiceCount; ++voice)
            frequencies.push_back(PitchTable()[NoteOf(voice)] / (CSynth::kDefaultSampleRate * 0.5));
        return frequencies;
    }
};

/// In decibels below the sound, over a note from its attack to its silence.
double Difference(int voiceCount)
{
    constexpr int kBuffersHeld = 12, kBuffers = 18;
    Schematic schematic(voiceCount);
    ByHand byHand(voiceCount);

    double signal = 0, difference = 0;
    for (int buffer = 0; buffer < kBuffers; ++buffer) {
        if (buffer == kBuffersHeld) {
            schematic.ReleaseAll();
            byHand.ReleaseAll();
        }
        Buffer ours, theirs;
        schematic.Render(ours);
        byHand.Render(theirs);
        for (size_t i = 0; i < ours.size(); ++i) {
            signal += theirs[i] * theirs[i];
            difference += std::pow(ours[i] - theirs[i], 2);
        }
    }
    return 10 * std::log10(signal / difference);
}

template <class Instrument>
void Voices(benchmark::State& state)
{
    constexpr double kLeastDecibels = 55; // the schematic's reciprocals have 12 bits
    const int voiceCount = state.range(0);
    if (!(Difference(voiceCount) > kLeastDecibels))
        return state.SkipWithError("the two versions sound different");

    Instrument instrument(voiceCount);
    Buffer buffer;
    for (auto _ : state) {
        instrument.Render(buffer);
        benchmark::DoNotOptimize(buffer);
    }

    static std::map<int, int> counts; // the function runs several times, and counting is slow
    if (!counts.contains(voiceCount))
        counts[voiceCount] = CountInstructions([&] { instrument.Render(buffer); });
    state.counters["instructions"] = counts[voiceCount] / (buffer.size() * voiceCount / 4.0);
}

BENCHMARK(Voices<Schematic>)->Arg(4)->Arg(32)->Arg(128);
BENCHMARK(Voices<Apart>)->Arg(32)->Arg(128);
BENCHMARK(Voices<WithDisplay>)->Arg(4)->Arg(32);
BENCHMARK(Voices<WithFirstChannel>)->Arg(32);
BENCHMARK(Voices<WithClockCycles>)->Arg(4)->Arg(32);
BENCHMARK(Voices<WithFrames>)->Arg(4)->Arg(32);
BENCHMARK(Voices<Plain>)->Arg(32);
BENCHMARK(Voices<ByHand>)->Arg(4)->Arg(32)->Arg(128);

const Ratio few("4 voices of a schematic, against C++ with intrinsics", "Voices<Schematic>/4", "Voices<ByHand>/4");
const Ratio some("32 voices, likewise", "Voices<Schematic>/32", "Voices<ByHand>/32");
const Ratio many("128 voices, likewise", "Voices<Schematic>/128", "Voices<ByHand>/128");
const Ratio someApart("32 voices that began at different times, likewise", "Voices<Apart>/32", "Voices<ByHand>/32");
const Ratio manyApart("128 of those, likewise", "Voices<Apart>/128", "Voices<ByHand>/128");
const Ratio display("4 voices with a Poly Display, against without", "Voices<WithDisplay>/4", "Voices<Schematic>/4");
const Ratio displays("32 voices with a Poly Display, likewise", "Voices<WithDisplay>/32", "Voices<Schematic>/32");
const Ratio first("32 voices with a First Channel, likewise", "Voices<WithFirstChannel>/32", "Voices<Schematic>/32");
const Ratio clock("4 voices with a Clock Cycles, against without", "Voices<WithClockCycles>/4", "Voices<Schematic>/4");
const Ratio clocks("32 voices with a Clock Cycles, likewise", "Voices<WithClockCycles>/32", "Voices<Schematic>/32");
const Ratio frame("4 voices through a frame, against without", "Voices<WithFrames>/4", "Voices<Schematic>/4");
const Ratio frames("32 voices through a frame, likewise", "Voices<WithFrames>/32", "Voices<Schematic>/32");
const Ratio plain("32 voices in plain code, against C++ with intrinsics", "Voices<Plain>/32", "Voices<ByHand>/32");

} // namespace
