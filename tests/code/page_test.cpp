/// docs/code.md, from which users learn the DSP code language: its examples do what the page says.

#include "asm/assembler.h"
#include "asm/running/code_runner.h"
#include "code/dsp/compiler.h"
#include "code/events/event_text.h"
#include "engine/offline/offline_player.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "support/fixtures.h"
#include "support/schematic.h"
#include "support/sound/voice_patch.h"

#include <gmock/gmock.h>

namespace {

/// The page's blocks of code, in their order.
enum Block { kFilter, kOscillator, kEnvelope, kNoise, kDeclarations, kStatements, kValues, kEvents };

std::vector<std::string> ReadBlocks()
{
    constexpr std::string_view kFence = "```\n";
    const Bytes file = ReadFile(TestFile("../docs/code.md"));
    std::string_view page = AsText(file);
    std::vector<std::string> blocks;
    for (size_t start; (start = page.find(kFence)) != page.npos;) {
        page.remove_prefix(start + kFence.size());
        const size_t end = page.find(kFence);
        blocks.emplace_back(page.substr(0, end));
        page.remove_prefix(end + kFence.size());
    }
    return blocks;
}

class Page : public SchematicTest {
protected:
    static CodeRunner Start(const std::string& text)
    {
        const DspTranslation translation = CompileEasyCode(text);
        EXPECT_FALSE(translation.stop) << translation.stop->Describe();
        EXPECT_FALSE(translation.doubt) << translation.doubt->Describe();
        CodeRunner runner(*AssembleAsmCode(translation.text).code);
        runner.RunInit();
        return runner;
    }

    static float After(CodeRunner& runner, int samples)
    {
        runner.Run(samples);
        return runner.Get("out")[0];
    }

    Ingredient Place(Block block) const { return root.Add(Kind::Code).Holding(blocks[block]); }

    const std::vector<std::string> blocks = ReadBlocks();
};

} // namespace

TEST_F(Page, TheFilterFollowsItsInput)
{
    CodeRunner filter = Start(blocks[kFilter]);
    filter.Set("in", 1);
    EXPECT_FLOAT_EQ(After(filter, 1), 0.1f);
    EXPECT_NEAR(After(filter, 100), 1, 1e-3);
}

TEST_F(Page, TheOscillatorTakesThePlaceOfASine)
{
    const Ingredient frequency = root.Add(Kind::Float).Holding(57) >> root.Add(Kind::PitchToFreq);
    frequency >> root.Add(Kind::Sine) >> root.Output(ConnectorType::Mono);
    (frequency >> Place(kOscillator)["frequency"])["out"] >> root.Output(ConnectorType::Mono);
    root.Finish();
    const Wave wave = OfflinePlayer(synth).Play(0.5);
    // It is a sample ahead.
    EXPECT_THAT(wave.Channel(1), testing::Pointwise(testing::FloatNear(0.05f), wave.Channel(0)));
    EXPECT_GT(std::ranges::max(wave.Channel(1)), 0.99f);
}

TEST_F(Page, TheEnvelopeFollowsTheKeyAndHoldsTheVoice)
{
    const VoicePatch patch(root);
    const Ingredient control = root.Add(Kind::EnvelopeControl), envelope = Place(kEnvelope);
    patch.True() >> control["Hold"];
    control >> envelope["stage"];
    envelope["end"] >> control["End"];
    patch.Product(patch.voices["Vel"], envelope["out"]) >> patch.mix;
    root.Finish();
    patch.NoteOn(60);
    const std::vector<float> held = patch.Play(200);
    EXPECT_NEAR(held[49], 0.5, 1e-4);
    EXPECT_EQ(held.back(), 1);
    patch.NoteOff(60);
    EXPECT_NEAR(patch.Play(5000).back(), 0.5, 1e-3);
    EXPECT_TRUE(patch.HasProcesses());
    EXPECT_EQ(patch.Play(6000).back(), 0);
    EXPECT_FALSE(patch.HasProcesses());
}

TEST_F(Page, TheNoiseGoesOn)
{
    Place(kNoise)["out"] >> root.Output(ConnectorType::Mono);
    root.Finish();
    const Wave wave = OfflinePlayer(synth).Play(1);
    double sum = 0, power = 0;
    for (const float sample : wave.Channel(0)) {
        sum += sample;
        power += sample * sample;
    }
    const int count = wave.Channel(0).size();
    EXPECT_NEAR(sum / count, 0, 0.02);
    EXPECT_NEAR(power / count, 1 / 3.0, 0.02);
}

TEST_F(Page, EveryStatementIsUnderstood)
{
    Start(blocks[kDeclarations] + blocks[kStatements]);
    const EventText events = SplitEventCode(blocks[kEvents]);
    EXPECT_FALSE(events.stop || events.doubt);
    EXPECT_EQ(events.handlers.size(), 1u);
}

/// Each line is `y = ...; // its value, and a remark`.
TEST_F(Page, EveryValueIsRight)
{
    std::istringstream lines(blocks[kValues]);
    int count = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line.empty())
            continue;
        const double expected = LeadingReal(std::string_view(line).substr(line.find("//") + 2));
        CodeRunner runner = Start("streamout y; " + line);
        runner.Run();
        EXPECT_NEAR(runner.Get("y")[0], expected, 1e-3) << line;
        ++count;
    }
    EXPECT_GT(count, 10);
}
