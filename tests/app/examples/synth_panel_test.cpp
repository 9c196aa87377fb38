// The example synth, played with the mouse as a person would.

#include "app/player/exe_doc.h"
#include "app/player/exe_view.h"
#include "catalogue/kinds.h"
#include "components/io/presets/preset_manager.h"
#include "engine/offline/offline_player.h"
#include "model/file/module_file.h"
#include "model/module/module.h"
#include "model/synth.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"
#include "support/sound/spectrum.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <set>

namespace {

constexpr Point kMiddleC{662, 396}, kCSharp{684, 330};
/// Whole buffers, so that every note is as long as the last.
constexpr double kBlock = 1024.0 / CSynth::kDefaultSampleRate;

class SynthPanel : public testing::Test {
protected:
    void Press(Point at) { view.OnMouse({MouseAction::LeftDown, at}); }
    void Release(Point at) { view.OnMouse({MouseAction::LeftUp, at}); }

    /// A key is held for a moment, and rings out.
    std::vector<float> Tap(Point key)
    {
        synth.ResetVoices();
        player.Play(2 * kBlock); // the volume glides
        Press(key);
        std::vector<float> sound = player.Play(4 * kBlock).Channel(0);
        Release(key);
        std::ranges::copy(player.Play(20 * kBlock).Channel(0), std::back_inserter(sound));
        return sound;
    }

    static double Level(const std::vector<float>& sound)
    {
        return std::sqrt(std::inner_product(sound.begin(), sound.end(), sound.begin(), 0.0) / sound.size());
    }

    Image Picture() { return view.GetWindow().GetPicture(); }

    CEXEDoc document{{ReadFile(GetPluginFolder() + "/../examples/synth.vlm")}};
    CEXEView view{document};
    CSynth& synth = view.Load();
    OfflinePlayer player{synth};
};

} // namespace

TEST_F(SynthPanel, AKeySoundsAndShinesWhileItIsHeld)
{
    const Image atRest = Picture();
    for (const auto& [key, note] : {std::pair{kMiddleC, 60}, {kCSharp, 61}}) {
        Press(key);
        EXPECT_FALSE(Picture() == atRest);
        const std::vector<float> sound = player.Play(1).Channel(0);
        const auto level = [&](int of) { return AmplitudeAt(std::span(sound).last(22'050), FrequencyOfNote(of)); };
        EXPECT_GT(level(note), 100 * std::max(level(note - 1), level(note + 1)));

        Release({0, 0}); // anywhere
        EXPECT_TRUE(Picture() == atRest);
        EXPECT_EQ(player.Play(0.5).Channel(0).back(), 0);
    }
}

TEST_F(SynthPanel, EveryKnobIsSeenAndHeardAndADoubleClickTurnsItBack)
{
    const Image atRest = Picture();
    const double usual = Level(Tap(kMiddleC));
    ASSERT_GT(usual, 0.01);

    for (const int x : {72, 152, 232, 336, 416, 496, 600, 680, 760, 840, 944}) {
        SCOPED_TRACE(x);
        Press({x, 213});
        view.OnMouse({MouseAction::Move, {x, 163}});
        Release({x, 163});
        EXPECT_FALSE(Picture() == atRest);
        EXPECT_GT(std::abs(Level(Tap(kMiddleC)) / usual - 1), 0.01);

        view.OnMouse({MouseAction::LeftDoubleClick, {x, 213}});
        Release({x, 213});
        EXPECT_TRUE(Picture() == atRest);
    }
    EXPECT_NEAR(Level(Tap(kMiddleC)) / usual, 1, 1e-4);
}

TEST_F(SynthPanel, EachProgramIsChosenByMidiAndHasItsOwnSoundWithoutAClick)
{
    const Image atRest = Picture();
    CInstPresetManager& manager = *CInstPresetManager::Of(synth.Root());
    ASSERT_EQ(manager.GetProgramCount(), 16);
    ASSERT_EQ(manager.GetParameterCount(), 11);

    std::set<double> levels;
    for (uint8_t program = 0; program < 16; ++program) {
        SCOPED_TRACE(manager.GetProgramName(program));
        const TimedMidi phrase[] = {{0, {0xC0, program}}, {kBlock, {0x90, 57, 127}}};
        const std::vector<float> sound = player.Play(0.5, phrase).Channel(0);
        EXPECT_EQ(manager.GetCurrentProgram(), program);
        EXPECT_GT(Level(sound), 0.002);
        EXPECT_LT(std::abs(std::ranges::max(sound, {}, fabsf)), 0.5);
        levels.insert(Level(sound));
        player.Play(kBlock, std::array{TimedMidi{0, {0x80, 57, 0}}});
    }
    EXPECT_EQ(levels.size(), 16u);

    const auto saved = LoadModuleFile(SaveModuleFile(synth.Root(), {}), synth.Factory()).synth;
    EXPECT_EQ(CInstPresetManager::Of(saved->Root())->SaveChunk(), manager.SaveChunk());

    CInst& list = *synth.Root().FindInstByKind(Kind::DropListControl);
    EXPECT_EQ(list.Out(0).GetString(synth.NewTriggerId()), "Rave Stab");
    EXPECT_FALSE(Picture() == atRest);
    list.PropSetValues({"0"});
    EXPECT_TRUE(Picture() == atRest);
}
