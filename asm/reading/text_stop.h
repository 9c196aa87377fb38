#pragma once

#include <string>
#include <string_view>

/// As much of it as a message has room for, and no half characters.
std::string InQuotes(std::string_view words, size_t longest = 60);

/// Where a text stopped fitting its language, and why. What stands before it counts.
struct TextStop {
    int offset = 0;
    int line = 1;
    std::string reason;

    static TextStop At(std::string_view text, int offset, std::string reason);

    /// Such as: line 3: "z" isn't declared
    std::string Describe() const;
};
