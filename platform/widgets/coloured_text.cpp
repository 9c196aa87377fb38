#include "platform/widgets/coloured_text.h"

#include "platform/text/encoding.h"

ColouredText::ColouredText(std::string_view text, const Colouring& colouring) : m_text(ToUtf8(text))
{
    if (colouring)
        m_colours = colouring(m_text);
    m_colours.resize(m_text.size(), kBlack);
    for (size_t i = 0; i < m_text.size(); ++i)
        if (m_text[i] == '\n' || (m_text[i] == '\r' && m_text[i + 1] != '\n'))
            m_lineStarts.push_back(i + 1);
}

std::vector<ColouredText::Run> ColouredText::GetRuns(int line) const
{
    std::vector<Run> runs;
    if (line < 0 || line >= GetLineCount())
        return runs;
    const size_t end = std::min(m_text.find_first_of("\r\n", m_lineStarts[line]), m_text.size());
    for (size_t start = m_lineStarts[line], next; start < end; start = next) {
        for (next = start + 1; next < end; ++next)
            if (m_colours[next] != m_colours[start] && !ContinuesCharacter(m_text[next]))
                break;
        runs.push_back({std::string_view(m_text).substr(start, next - start), m_colours[start]});
    }
    return runs;
}
