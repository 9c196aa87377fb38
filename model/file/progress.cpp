#include "model/file/progress.h"

#include "platform/files/archive.h"

void CSerializeProgress::Step(bool isModule)
{
    if (m_position < m_total)
        ++m_position;
    if (isModule && m_report && !m_report(m_position, m_total))
        throw ArchiveError("Cancelled.");
}

void CSerializeProgress::Finish()
{
    m_position = m_total;
    if (m_report)
        m_report(m_position, m_total);
}
