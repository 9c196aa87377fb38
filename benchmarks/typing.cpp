/// From a key to its picture, in the code editor: with 5,000 lines it must take less than a frame of 16 ms.

#include "components/factory.h"
#include "support/screen/panels.h"
#include "support/screen/typist.h"

#include <benchmark/benchmark.h>

namespace {

void KeyInto5000Lines(benchmark::State& state)
{
    std::string text = "streamin in; streamout out; float state;";
    for (int line = 0; line < 5000; line += 2)
        text += "state = in*0.5 + state*0.5;\r\nout = state; // smoothed\r\n";

    TestView view;
    CSynth synth(GetComponentFactory());
    synth.SetView(&view);
    Recipe(synth).Add(Kind::Code, {2, 2}).Holding(text).Sized({70, 50})->PropStartEdit();
    for (bool isThere = false; auto _ : state) {
        Type(view.GetWindow(), (isThere = !isThere) ? "x" : "\b");
        view.GetWindow().PaintNow();
    }
    if (view.keys > 0)
        state.SkipWithError("the keys missed the editor");
}

BENCHMARK(KeyInto5000Lines)->Unit(benchmark::kMillisecond);

} // namespace
