#pragma once

#include <optional>
#include <string_view>
#include <variant>
#include <vector>

/// A declared input or output.
struct DspConnector {
    std::string_view keyword;
    std::string_view name;
    std::string_view text; ///< The declaration as written; the assembler language reads it as it stands.
};

/// `rand(minimum, maximum)`
struct DspRandomRange {
    float minimum = 0;
    float maximum = 1;
};

/// One item of a `float` declaration.
struct DspFloat {
    std::string_view name;
    std::optional<int> arraySize = {};
    std::variant<std::monostate, float, DspRandomRange> initial = {};
};

/// Everything that a DSP code text declares ahead of its first statement, in the order written.
struct DspDeclarations {
    std::vector<DspConnector> connectors;
    std::vector<DspFloat> floats;
};
