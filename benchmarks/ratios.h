#pragma once

#include <string>

/// Times say little from one machine to the next; ratios measured in the same run do. Defining one of these beside two
/// benchmarks has it printed when both have run.
struct Ratio {
    Ratio(std::string meaning, std::string measured, std::string baseline);

    std::string meaning;
    std::string measured, baseline; ///< the benchmarks' names as they are printed
};
