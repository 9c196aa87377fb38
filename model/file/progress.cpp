#include "model/file/progress.h"

#include "model/module/module.h"
#include "model/synth.h"
#include "platform/files/archive.h"

CSerializeProgress::CSerializeProgress(CSynth& synth, int total, Report report)
    : m_synth(synth), m_report(std::move(report)), m_total(total > 0 ? total : synth.Root().CountComponents())
{
    m_synth.m_progress = this;
}

CSerializeProgress::~CSerializeProgress()
{
    m_synth.m_progress = nullptr;
}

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
