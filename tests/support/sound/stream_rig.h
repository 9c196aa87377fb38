#pragma once

/// Components for tests of the stream engine, which then need neither a device nor the real stream components.

#include "engine/streams/sound_output.h"
#include "engine/streams/stream_component.h"
#include "engine/streams/stream_engine.h"
#include "model/recipe.h"

/// A component of a test's own class, with the connectors that it is given.
template <class Base>
class WithConnectors : public Base {
public:
    using Types = std::vector<ConnectorType>;

    WithConnectors(const Placement& placement, const Types& inputs, const Types& outputs) : Base(placement)
    {
        for (const ConnectorType type : inputs)
            this->AddInput(std::make_unique<CInstInput>(*this, Pin{type}));
        for (const ConnectorType type : outputs)
            this->AddOutput(std::make_unique<CInstOutput>(*this, Pin{type}));
    }
};

/// It borrows a symbol: by default one that has no connectors.
Placement PlacementIn(const Recipe& module, Kind kind = Kind::Developer);

template <class T, class... Arguments>
Ingredient AddOwn(const Recipe& module, Arguments&&... arguments)
{
    return Ingredient(*module->Contents().AddInst(std::make_unique<T>(PlacementIn(module), arguments...)));
}

/// A stream component with one output, made of an assembler text.
Ingredient AddText(const Recipe& module, int inputs, std::string_view text);

/// A stereo output that runs from the start, and plays when it is told to.
class TestOutput : public WithConnectors<CInst> {
public:
    using Stereo = std::array<std::vector<float>, 2>;

    explicit TestOutput(const Placement& placement);

    /// As an audio thread would, and on any thread.
    void Render(std::span<float> left, std::span<float> right);
    Stereo PlayStereo(int frames);
    /// The left channel. The event loop turns afterwards.
    std::vector<float> Play(int frames);

    void Register() override { m_engine.SetRunningOutput(&m_sound); }
    void L2R_ReLink(int id, int) override { m_sound.ReLink(id); }
    void L2R_ReLinkAll(int id, int) override { m_sound.ReLinkAll(id); }
    std::string R2L_GetString(int, CInstReference*, int) override { return m_sound.Dump(); }

private:
    StreamEngine& m_engine;
    SoundOutput m_sound{*this};
};
