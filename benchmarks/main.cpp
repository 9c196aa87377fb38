#include "ratios.h"

#include "platform/application.h"
#include "support/fixtures.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <map>
#include <vector>

namespace {

std::vector<Ratio>& AllRatios()
{
    static std::vector<Ratio> ratios;
    return ratios;
}

class RatioReporter : public benchmark::ConsoleReporter {
public:
    RatioReporter() : ConsoleReporter(OO_None) {}

    void ReportRuns(const std::vector<Run>& runs) override
    {
        ConsoleReporter::ReportRuns(runs);
        for (const Run& run : runs)
            if (run.cpu_accumulated_time > 0) // it is 0 for a benchmark that was given up
                m_costs[run.benchmark_name()] = CostOf(run);
    }

    void Finalize() override
    {
        std::puts("");
        for (const Ratio& ratio : AllRatios())
            if (m_costs.contains(ratio.measured) && m_costs.contains(ratio.baseline))
                std::printf("%8.2f x  %s\n", m_costs[ratio.measured] / m_costs[ratio.baseline], ratio.meaning.c_str());
    }

private:
    /// Seconds an item where the benchmark counts items, else seconds an iteration.
    static double CostOf(const Run& run)
    {
        const auto rate = run.counters.find("items_per_second");
        return rate != run.counters.end() ? 1 / rate->second.value : run.cpu_accumulated_time / run.iterations;
    }

    std::map<std::string, double> m_costs;
};

} // namespace

Ratio::Ratio(std::string meaning, std::string measured, std::string baseline)
    : meaning(std::move(meaning)), measured(std::move(measured)), baseline(std::move(baseline))
{
    AllRatios().push_back(*this);
}

int main(int count, char** words)
{
    benchmark::Initialize(&count, words);

    const ScratchHome home;
    const Application application(Application::Display::None);
    RatioReporter reporter;
    return benchmark::RunSpecifiedBenchmarks(&reporter) > 0 ? 0 : 1;
}
