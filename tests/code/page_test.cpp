/// docs/code.md, from which users learn the DSP code language: its examples do what the page says.

#include "asm/assembler.h"
#include "asm/running/code_runner.h"
#include "code/dsp/compiler.h"
#include "code/events/event_text.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "support/fixtures.h"

#include <gmock/gmock.h>

namespace {

/// The page's blocks of code, in their order.
enum Block { kFilter, kOscillator, kEnvelope, kDeclarations, kStatements, kValues, kEvents };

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

class Page : public testing::Test {
protected:
    static CodeRunner Start(const std::string& text)
    {
        const DspTranslation translation = CompileEasyCode(text);
        EXPECT_FALSE(translation.stop) << translation.stop->Describe();
        CodeRunner runner(*AssembleAsmCode(translation.text).code);
        runner.RunInit();
        return runner;
    }

    static float After(CodeRunner& runner, int samples)
    {
        runner.Run(samples);
        return runner.Get("out")[0];
    }

    const std::vector<std::string> blocks = ReadBlocks();
};

} // namespace

TEST_F(Page, TheThreeComponentsWork)
{
    CodeRunner filter = Start(blocks[kFilter]);
    filter.Set("in", 1);
    EXPECT_FLOAT_EQ(After(filter, 1), 0.1f);
    EXPECT_NEAR(After(filter, 100), 1, 1e-3);

    CodeRunner oscillator = Start(blocks[kOscillator]);
    oscillator.Set("frequency", 0.01f);
    EXPECT_NEAR(After(oscillator, 25), 1, 1e-3);
    EXPECT_NEAR(After(oscillator, 50), -1, 1e-3);
    EXPECT_NEAR(After(oscillator, 10'000), -1, 1e-3);

    CodeRunner envelope = Start(blocks[kEnvelope]);
    envelope.Set("gate", 1);
    EXPECT_NEAR(After(envelope, 50), 0.5, 1e-4);
    EXPECT_EQ(After(envelope, 100), 1);
    envelope.Set("gate", 0);
    EXPECT_NEAR(After(envelope, 500), 0.5, 1e-3);
    EXPECT_EQ(After(envelope, 1000), 0);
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
