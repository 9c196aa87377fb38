/*
 * Builds components for tests of the stream engine: stream components compiled from a text in
 * their constructor, and an output that renders when a test asks. Rendering calls the engine under
 * the synth's engine lock, and playing then lets pending UI work run.
 */
#include "support/sound/stream_rig.h"

#include "catalogue/symbol.h"

namespace {

using enum ConnectorType;

class TextInst : public WithConnectors<CInstDynBase2> {
public:
    TextInst(const Placement& placement, int inputs, std::string_view text)
        : WithConnectors(placement, Types(inputs, Stream), {Stream})
    {
        Recompile(text);
    }
};

} // namespace

Placement PlacementIn(const Recipe& module, Kind kind)
{
    return {module->GetSynth(), &*module, *GetSymbol(kind), {}};
}

Ingredient AddText(const Recipe& module, int inputs, std::string_view text)
{
    return AddOwn<TextInst>(module, inputs, text);
}

TestOutput::TestOutput(const Placement& placement)
    : WithConnectors(placement, {Mono, Mono}, {String}), m_engine(StreamsOf(placement.synth))
{
}

void TestOutput::Render(std::span<float> left, std::span<float> right)
{
    const std::scoped_lock lock(GetSynth().EngineLock());
    m_engine.Render(std::array{left.data(), right.data()}, left.size());
}

TestOutput::Stereo TestOutput::PlayStereo(int frames)
{
    // Prefilled with something other than 0, so that frames the engine leaves untouched don't pass
    // for silence.
    constexpr float kUnwritten = 12345;
    Stereo sound{std::vector(frames, kUnwritten), std::vector(frames, kUnwritten)};
    Render(sound[0], sound[1]);
    // Runs after Render has returned and released the engine lock.
    RunPendingUiWork();
    return sound;
}

std::vector<float> TestOutput::Play(int frames)
{
    return PlayStereo(frames)[0];
}
