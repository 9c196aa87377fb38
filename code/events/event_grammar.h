#pragma once

/// The rules that reading and colouring event code have in common.

#include "code/grammar.h"

namespace grammar {

inline auto EventInputKeyword()
{
    return str_p("polyin") | "monoin" | "floatin";
}

inline auto EventOutputKeyword()
{
    return str_p("polyout") | "monoout" | "floatout";
}

/// Fixed words, not parameters: a body cannot refer to them.
inline auto MidiHandlerParameters()
{
    return ch_p('(') >> "status" >> ',' >> "channel" >> ',' >> "data1" >> ',' >> "data2" >> ')';
}

/// Arithmetic on integers, which the language accepts and doesn't evaluate.
class EventExpression {
public:
    EventExpression()
    {
        m_factor = Integer() | ('(' >> Nested(m_sum, m_depth) >> ')');
        m_sum = m_factor >> *((ch_p('+') | '-' | '*' | '/') >> m_factor);
    }
    EventExpression(const EventExpression&) = delete;

    const RuleWithoutComments& Start() const { return m_sum; }

private:
    int m_depth = 0;
    RuleWithoutComments m_factor, m_sum;
};

} // namespace grammar
