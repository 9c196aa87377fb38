/// The editor colours its whole text after every key: 5,000 lines must take well under a frame of 16 ms.

#include "code/colouring.h"

#include <benchmark/benchmark.h>

#include <string>

namespace {

void Colour5000Lines(benchmark::State& state, std::vector<CFormat> (*format)(std::string_view), std::string text,
                     std::string_view twoLines)
{
    // Each copy holds two line ends, so 2500 copies make 5000 lines. The opening declarations have
    // no line break and share the first line.
    for (int line = 0; line < 5000; line += 2)
        text += twoLines;
    // A formatter that gave up early would look fast, so its last range must reach into the final
    // copy.
    if (format(text).back().end < std::ssize(text) - std::ssize(twoLines))
        return state.SkipWithError("the text was not coloured to its end");
    for (auto _ : state)
        benchmark::DoNotOptimize(format(text));
}

BENCHMARK_CAPTURE(Colour5000Lines, assembler, FormatAsmCode, "streamin in; float gain=0.5;",
                  "movaps xmm0,in;\r\nmulps xmm0,gain; // quieter\r\n")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Colour5000Lines, dsp, FormatEasyCode, "streamin in; streamout out; float state, line[64];",
                  "state = in*0.5 + state*0.5;\r\nout = line[state]; // delayed\r\n")
    ->Unit(benchmark::kMillisecond);
// The brace opened in the first line closes in the second, so nesting doesn't grow with the
// copies.
BENCHMARK_CAPTURE(Colour5000Lines, events, FormatEventCode, "floatin go; floatout level;",
                  "go.trigger() { level = 1.5;\r\nlevel.trigger(); }\r\n")
    ->Unit(benchmark::kMillisecond);

} // namespace
