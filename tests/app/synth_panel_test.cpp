// The example synth, played with the mouse as a person would.

#include "app/exe_doc.h"
#include "app/exe_view.h"
#include "engine/offline/offline_player.h"
#include "model/synth.h"
#include "platform/drawing/image.h"
#include "platform/files/files.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace {

constexpr Point kMiddleC{384, 396}, kCSharp{408, 330};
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
    for (const auto& [key, hertz] : {std::pair{kMiddleC, 261.63}, {kCSharp, 277.18}}) {
        Press(key);
        EXPECT_FALSE(Picture() == atRest);
        const std::vector<float> sound = player.Play(1).Channel(0);
        int periods = 0;
        for (size_t i = sound.size() / 2; i < sound.size(); ++i)
            periods += sound[i - 1] < 0 && sound[i] >= 0;
        EXPECT_NEAR(2 * periods, hertz, 2.5);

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

    for (const int x : {72, 152, 232, 344, 424, 504, 584, 696}) {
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
