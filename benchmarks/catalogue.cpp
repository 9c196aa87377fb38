#include "catalogue/kind_table.h"
#include "catalogue/symbol.h"

#include <benchmark/benchmark.h>
#include <deque>

namespace {

/// What the catalogue adds to the program's start: every symbol, made from its row.
void BuildCatalogue(benchmark::State& state)
{
    for (auto _ : state) {
        std::deque<CSymbol> symbols(std::begin(kKindTable), std::end(kKindTable));
        benchmark::DoNotOptimize(symbols);
    }
}
BENCHMARK(BuildCatalogue)->Unit(benchmark::kMillisecond);

} // namespace
