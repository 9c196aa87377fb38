#include "component_runner.h"
#include "engine/offline/offline_player.h"
#include "model/synth.h"

#include <gmock/gmock.h>

namespace {

using testing::Each;

class Glide : public ComponentRunner {
protected:
    /// A step from 0 to 1 at the start of a block.
    std::vector<float> StepResponse(float length)
    {
        CodeRunner glide = Start(Kind::Glide);
        glide.Set("in1", length);
        glide.Run(128);
        glide.Set("in0", 1);
        return Record(glide, 2000);
    }
};

TEST_F(Glide, IsAStraightLineOfItsLength)
{
    const std::vector<float> samples = StepResponse(1280);
    for (int i = 0; i < 1280; ++i)
        ASSERT_NEAR(samples[i], (i + 1) / 1280.0, 1e-5) << i;
    EXPECT_THAT(std::span(samples).subspan(1280), Each(1));
}

TEST_F(Glide, JumpsWithoutALengthAndAtTheStart)
{
    EXPECT_THAT(StepResponse(0), Each(1));

    CodeRunner glide = Start(Kind::Glide);
    glide.Set("in0", 3);
    glide.Set("in1", 1280);
    EXPECT_THAT(Record(glide, 300), Each(3));
}

class Dezippers : public SchematicTest, public testing::WithParamInterface<Kind> {
protected:
    /// In a schematic that was saved and loaded: how many samples a step of its Float takes.
    int LengthOfAStep(int sampleRate, std::optional<double> laterDuration = {})
    {
        const std::unique_ptr<CSynth> loaded = Reloaded();
        OfflinePlayer player(*loaded, {.sampleRate = sampleRate});
        player.Play(0.01);
        const auto& insts = loaded->Root().Insts();
        if (laterDuration)
            Ingredient(*insts[1]).Holding(*laterDuration);
        Ingredient(*insts[0]).Holding(1);

        const std::vector<float> samples = player.Play(0.1).Channel(0);
        EXPECT_EQ(samples.back(), 1);
        EXPECT_LT(std::ranges::max(samples), 1.0001);
        return 1 + std::ranges::count_if(samples, [](float sample) { return sample > 0 && sample < 0.9999; });
    }
};

TEST_P(Dezippers, TakeTheirDurationInWholeBlocks)
{
    const Ingredient value = root.Add(Kind::Float), duration = root.Add(Kind::Float), dezipper = root.Add(GetParam());
    duration >> dezipper[1];
    value >> dezipper >> root.Output(ConnectorType::Mono);

    EXPECT_EQ(LengthOfAStep(44'100), 1664);
    EXPECT_EQ(LengthOfAStep(48'000), 1920);
    EXPECT_EQ(LengthOfAStep(44'100, 10), 384);
    duration.Holding(20);
    EXPECT_EQ(LengthOfAStep(44'100), 768);
}

INSTANTIATE_TEST_SUITE_P(Both, Dezippers, testing::Values(Kind::Dezipper, Kind::OldDezipper));

} // namespace
