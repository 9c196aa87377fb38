#pragma once

#include "code/colouring/format.h"
#include "code/grammar.h"

/// Makes the semantic actions of a colouring grammar, and collects their spans.
class Painter {
public:
    explicit Painter(std::string_view text) : m_text(text) {}

    /// A function that turns a character, a word or a parser into a parser that colours what it matches.
    auto Brush(CodeColour colour)
    {
        return [this, colour](const auto& token) {
            const auto paint = [this, colour](const char* first, const char* last) {
                m_spans.push_back(
                    {static_cast<int>(first - m_text.data()), static_cast<int>(last - m_text.data()), colour});
            };
            return grammar::AsText(token)[paint];
        };
    }

    std::vector<CFormat> TakeSpans() { return std::move(m_spans); }

private:
    std::string_view m_text;
    std::vector<CFormat> m_spans;
};
