/// Eight Delays that feed back, side by side: while they are heard, long after that, and in plain C++.

#include "ratios.h"

#include "components/factory.h"
#include "support/sound/stream_rig.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

constexpr int kFrames = 512;
constexpr int kLengths[] = {1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617};
constexpr float kFeedback = 0.84f, kInput = 0.1f;

using Buffer = std::array<float, kFrames>;

class Schematic {
public:
    Schematic()
    {
        const Recipe root(m_synth);
        const Ingredient feedback = root.Add(Kind::Float).Holding(kFeedback);
        Ingredient mix = m_input;
        for (const int length : kLengths) {
            const Ingredient delay = root.Add(Kind::Delay), in = root.Add(Kind::StreamAdd),
                             product = root.Add(Kind::StreamMultiply), sum = root.Add(Kind::StreamAdd);
            root.Add(Kind::Int).Holding(length) >> delay[1];
            m_input >> in[0];
            delay >> product[0];
            feedback >> product[1];
            product >> in[1];
            in >> delay;
            mix >> sum[0];
            delay >> sum[1];
            mix = sum;
        }
        mix >> m_output;
        root.Finish();
    }

    void Render(Buffer& out) { m_output.As<TestOutput>().Render(out, m_unused); }
    void EndInput() { m_input.Holding(0); }

private:
    CSynth m_synth{GetComponentFactory()};
    Ingredient m_input = Recipe(m_synth).Add(Kind::Float).Holding(kInput);
    Ingredient m_output = AddOwn<TestOutput>(Recipe(m_synth));
    Buffer m_unused;
};

class ByHand {
public:
    void Render(Buffer& out)
    {
        out.fill(kInput);
        for (Echo& echo : m_echoes) {
            for (float& sample : out) {
                float& cell = echo.ring[echo.position];
                sample += cell;
                cell = kInput + kFeedback * cell;
                if (++echo.position == echo.length)
                    echo.position = 0;
            }
        }
    }

private:
    struct Echo {
        explicit Echo(int length) : length(length), ring(length) {}

        int length, position = 0;
        std::vector<float> ring;
    };
    std::vector<Echo> m_echoes{std::begin(kLengths), std::end(kLengths)};
};

/// On a level between two steps: a link that feeds back delays them by a sample.
bool SoundAlike()
{
    constexpr int kBuffers = 20;
    Schematic schematic;
    ByHand byHand;
    Buffer ours, theirs;
    for (int buffer = 0; buffer < kBuffers; ++buffer) {
        schematic.Render(ours);
        byHand.Render(theirs);
    }
    return std::abs(ours.back() - theirs.back()) < 1e-4f;
}

template <class Reverb>
void Reverberate(benchmark::State& state)
{
    if (!SoundAlike())
        return state.SkipWithError("the two versions sound different");
    Reverb reverb;
    Buffer buffer;
    for (auto _ : state) {
        reverb.Render(buffer);
        benchmark::DoNotOptimize(buffer);
    }
}
BENCHMARK(Reverberate<Schematic>);
BENCHMARK(Reverberate<ByHand>);

void ReverberateInSilence(benchmark::State& state)
{
    constexpr int kBuffersToDenormals = 2000;
    Schematic reverb;
    Buffer buffer;
    reverb.Render(buffer);
    reverb.EndInput();
    for (int i = 0; i < kBuffersToDenormals; ++i)
        reverb.Render(buffer);
    for (auto _ : state)
        reverb.Render(buffer);
}
BENCHMARK(ReverberateInSilence);

const Ratio delays("eight Delays that feed back, against C++", "Reverberate<Schematic>", "Reverberate<ByHand>");
const Ratio silence("the same long after the last sound, against while it is heard", "ReverberateInSilence",
                    "Reverberate<Schematic>");

} // namespace
