/// Opening a large schematic means assembling thousands of texts.

#include "ratios.h"

#include "asm/assembler.h"
#include "platform/text/text.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kTextsOfASchematic = 2000;
constexpr size_t kTextBytes = 1024;

/// A kilobyte of the usual mix, different from every text before it.
std::string NewText()
{
    // Never starts over, so the texts of later iterations are new as well.
    static int serial = 0;
    std::string text = Format("streamin in; streamout out; int serial=%d;\r\n", ++serial);
    // The number keeps variables and labels of the repeated blocks apart, such as gain0 and gain1.
    // The last block is added whole, so a text may end somewhat above kTextBytes.
    for (int i = 0; text.size() < kTextBytes; ++i)
        text += ReplaceAll("float gain#=0.7071;\r\nmovaps xmm0,in;\r\nmulps xmm0,gain#;\r\naddps xmm0,state#;\r\n"
                           "movaps state#,xmm0;\r\nmov eax,ecx;\r\nand eax,255;\r\njnz skip#;\r\nfld state#[0];\r\n"
                           "fstp out[1];\r\nskip#:\r\n",
                           "#", std::to_string(i));
    return text;
}

std::vector<std::string> NewSchematic()
{
    std::vector<std::string> texts(kTextsOfASchematic);
    std::ranges::generate(texts, NewText);
    return texts;
}

void AssembleAll(const std::vector<std::string>& texts, benchmark::State& state)
{
    for (const std::string& text : texts)
        if (AssembleAsmCode(text).stop)
            state.SkipWithError("a text was not understood");
}

// A text is new only once, so each iteration needs a fresh set, made while the clock is stopped.
void Assemble2000NewTexts(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        const std::vector<std::string> texts = NewSchematic();
        state.ResumeTiming();
        AssembleAll(texts, state);
    }
}
BENCHMARK(Assemble2000NewTexts)->Unit(benchmark::kMillisecond);

void Assemble2000KnownTexts(benchmark::State& state)
{
    // One text copied 2000 times: after the very first call, each text has been assembled before.
    const std::vector<std::string> texts(kTextsOfASchematic, NewText());
    for (auto _ : state)
        AssembleAll(texts, state);
}
BENCHMARK(Assemble2000KnownTexts)->Unit(benchmark::kMillisecond);

// The last two strings must match the names of the functions registered above.
const Ratio ratio("assembling a text for the first time, against cloning it", "Assemble2000NewTexts",
                  "Assemble2000KnownTexts");

} // namespace
