#pragma once

#include <string>
#include <string_view>

/// Where a text stopped fitting its language. All that comes before it was assembled, nothing after it.
struct TextStop {
    int offset = 0;
    int line = 1;
    std::string statement; ///< what stands there, cut short

    static TextStop At(std::string_view text, int offset);

    /// Such as: line 3: "fld gain;" is not understood
    std::string Describe() const;
};
