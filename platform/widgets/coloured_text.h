#pragma once

#include "platform/drawing/colour.h"

#include <functional>
#include <string>
#include <vector>

/// Gives a colour to each byte of a text. Those that it leaves out at the end are black.
using Colouring = std::function<std::vector<Colour>(std::string_view text)>;

/// A text cut into lines, and each line into runs of one colour. Any kind of line break counts.
class ColouredText {
public:
    static constexpr int kTabColumns = 4;

    struct Run {
        std::string_view text;
        Colour colour;
    };

    explicit ColouredText(std::string_view text = {}, const Colouring& colouring = {});

    const std::string& GetText() const { return m_text; }
    int GetLineCount() const { return m_lineStarts.size(); }
    /// They cover the line without its break. None for a line that there isn't.
    std::vector<Run> GetRuns(int line) const;

private:
    std::string m_text; ///< in UTF-8, of which each piece reads as the same characters
    std::vector<Colour> m_colours;
    std::vector<size_t> m_lineStarts{0};
};
