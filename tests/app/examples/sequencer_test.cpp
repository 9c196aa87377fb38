// The example sequencer, as it comes from its file.

#include "support/probe.h"
#include "support/sound/spectrum.h"

#include "app/player/exe_doc.h"
#include "app/player/exe_view.h"
#include "components/io/presets/preset_manager.h"
#include "editor/editing/clipping.h"
#include "editor/editing/schematic_modifier.h"
#include "engine/offline/offline_player.h"
#include "model/messages/midi_message.h"
#include "model/recipe.h"
#include "model/synth.h"
#include "platform/files/files.h"

#include <gmock/gmock.h>

namespace {

constexpr Point kPlay{110, 260}, kBounce{110, 300};
constexpr double kStep = 0.14;

using Notes = std::vector<int>;

CInst& Child(const CInstCustom& module, auto matches)
{
    return **std::ranges::find_if(module.Insts(), [&](const auto& inst) { return matches(*inst); });
}

class Sequencer : public testing::Test {
protected:
    Sequencer()
    {
        Probe& listener = Probe::AddTo(synth.Root(), {ConnectorType::Midi}, {});
        Ingredient(Module("Player")) >> Ingredient(listener);
        listener.onMidi = [this](const MidiMessage& message) {
            if (message.status == MidiMessage::kNoteOn)
                notes.push_back(message.data1);
        };
    }

    CInstCustom& Module(const char* label)
    {
        return *Child(synth.Root(), [&](CInst& inst) {
                    return inst.AsModule() && inst.GetLabel() == label;
                }).AsModule();
    }

    /// The first beat comes at once, so half a step more stays clear of the others.
    Notes Play(double steps)
    {
        sound = player->Play(steps * kStep).Channel(0);
        return std::exchange(notes, {});
    }

    void Click(Point at)
    {
        view.OnMouse({MouseAction::LeftDown, at});
        view.OnMouse({MouseAction::LeftUp, at});
    }

    void Type(const char* tune)
    {
        Child(Module("Tune"), [](CInst& inst) { return inst.GetKind() == Kind::EditControl; }).PropSetValues({tune});
    }

    Notes notes;
    std::vector<float> sound;
    CEXEDoc document{{ReadFile(GetPluginFolder() + "/../examples/sequencer.vlm")}};
    CEXEView view{document};
    CSynth& synth = view.Load();
    std::optional<OfflinePlayer> player{synth};
};

} // namespace

TEST_F(Sequencer, PlaysItsTuneRoundAndRound)
{
    EXPECT_EQ(Play(0.5), Notes{45});
    EXPECT_GT(AmplitudeAt(sound, FrequencyOfNote(45)), 0.01);
    EXPECT_EQ(Play(17), (Notes{57, 52, 55, 60, 57, 41, 53, 48, 43, 50, 59, 64, 45, 57}));
}

TEST_F(Sequencer, BouncesStopsAndReadsAsFarAsItCan)
{
    Type("C4 Eb4|-F#4 H4 C5");
    Click(kBounce);
    EXPECT_EQ(Play(7.5), (Notes{60, 63, 66, 63, 60, 63}));
    Click(kPlay);
    EXPECT_EQ(Play(3), Notes{});
    Click(kPlay);
    EXPECT_EQ(Play(2), Notes{66});
}

TEST_F(Sequencer, StaysSilentWhenItIsSavedSoAndOpened)
{
    Click(kPlay);
    const auto opened = LoadModuleFile(SaveModuleFile(synth.Root(), {}), synth.Factory()).synth;
    player.reset();
    EXPECT_THAT(OfflinePlayer(*opened).Play(1).Channel(0), testing::Each(0));
}

TEST_F(Sequencer, IsStillOnItsWayBackWhenItIsOpened)
{
    Type("C4 D4 E4");
    Click(kBounce);
    EXPECT_EQ(Play(3.5), (Notes{60, 62, 64, 62}));
    const auto opened = LoadModuleFile(SaveModuleFile(synth.Root(), {}), synth.Factory()).synth;
    player.reset();
    EXPECT_GT(AmplitudeAt(OfflinePlayer(*opened).Play(2 * kStep).Channel(0), FrequencyOfNote(60)), 0.01);
}

TEST_F(Sequencer, LeavesItsTuneWithAHost)
{
    Type("C5");
    const Bytes chunk = CInstPresetManager::Of(synth.Root())->SaveChunk();
    const auto opened = OpenModuleFile(GetPluginFolder() + "/../examples/sequencer.vlm", synth.Factory()).synth;
    EXPECT_TRUE(CInstPresetManager::Of(opened->Root())->LoadChunk(chunk));
    player.reset();
    EXPECT_GT(AmplitudeAt(OfflinePlayer(*opened).Play(2 * kStep).Channel(0), FrequencyOfNote(72)), 0.01);
}

TEST_F(Sequencer, PlaysOnInAnotherSchematicThatItIsPastedInto)
{
    const auto opened = OpenModuleFile(GetPluginFolder() + "/../examples/sequencer.vlm", synth.Factory()).synth;
    InstList all;
    for (const auto& inst : opened->Root().Insts())
        all.push_back(inst.get());
    CSynth other(synth.Factory());
    CSchematicModifier(other).Paste(other.Root(), MakeClipping(all), {2, 2});
    player.reset();
    EXPECT_THAT(OfflinePlayer(other).Play(1).Channel(0), testing::Contains(testing::Gt(0.01f)));
}
