#include "component_runner.h"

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

} // namespace
