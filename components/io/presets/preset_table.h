#pragma once

#include <optional>
#include <string>
#include <vector>

/// What a preset text file says. It is written as a table with tabs between its cells, for a spreadsheet:
///
///     Preset Table Format with Ordering
///     Number of programs = 2
///     Number of parameters = 2
///
///     Parameter  Type             Order  Bass      Lead
///     Cutoff     Float            0      0.250000  0.800000
///     Steps      Float Array (1)  1
///     1                                  0.500000  1.000000
///
/// Where a text holds a tab or a line break, "Escaped" stands behind the first line, and all texts are written as in C.
/// An older format, with one value to a line, is only read.
struct PresetTable {
    using Cells = std::vector<std::string>;

    struct Parameter {
        enum Type { kFloat, kString, kFloatArray };

        std::string name;
        Type type = kFloat;
        int order = -1;
        std::vector<Cells> entries; ///< one, but for an array. Each has a cell for each program, or fewer.
    };

    bool hasOrder = false;
    bool isColumnFormat = false;
    int programCount = 0;
    Cells programNames;
    std::vector<Parameter> parameters;

    std::string ToText() const;
    /// None for a text that ends before all that it has announced.
    static std::optional<PresetTable> FromText(std::string_view text);
};
