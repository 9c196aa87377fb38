#include "app/command_line.h"

#include <gtest/gtest.h>

namespace {

using Words = std::vector<std::string>;

TEST(CommandLine, TakesSwitchesAndAFileInAnyOrder)
{
    const CommandLine line(Words{"-NoLogo", "/tmp/synth.vlm", "--play"});
    EXPECT_TRUE(line.Has("nologo"));
    EXPECT_TRUE(line.Has("play"));
    EXPECT_FALSE(line.Has("demo"));
    EXPECT_EQ(line.GetFile(), "/tmp/synth.vlm");
}

TEST(CommandLine, RefusesWhatItWouldElseIgnore)
{
    for (const Words& words : {Words{"--paly", "a.vlm"}, Words{"-"}, Words{"a.vlm", "b.vlm"}, Words{"--play"}})
        EXPECT_THROW(CommandLine{words}, CommandLine::Error) << words[0];
}

} // namespace
