#pragma once

/// The part of the SFZ format that is understood: "<group>" and "<region>" headers, each followed by opcodes.

#include "model/interface/values.h"

#include <map>

/// The regions of an instrument as named arrays, each with an entry for every region.
struct SfzArrays {
    template <class Array>
    using ByName = std::map<std::string, Array, std::less<>>;

    /// Without regions, and with all the names.
    SfzArrays();

    ByName<StringArray> texts;
    ByName<IntArray> integers;
    ByName<FloatArray> reals;
};

/// Samples are looked for from the folder, which ends with its separator, and their loops are read. Nothing when one of
/// them is no WAV file by its name.
std::optional<SfzArrays> ParseSfz(std::string_view text, std::string_view folder);
