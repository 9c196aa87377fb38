#include "components/data/triggers/slide.h"

#include <cmath>

void CInstFloatSmooth::L2R_Trigger(int id, int in)
{
    switch (in) {
    case kTarget:
        m_timer.Stop();
        m_target = In(kTarget).GetFloat(id);
        if (std::exchange(m_hasValue, true))
            break;
        m_value = m_target;
        return Out(0).SendTrigger(id);
    case kRate:
        m_timer.Stop();
        m_milliseconds = In(kRate).GetInt(id);
        break;
    case kStep: m_step = In(kStep).GetFloat(id); break;
    case kSet: m_value = In(kSet).GetFloat(id); return;
    }
    StartIfNeeded();
}

void CInstFloatSmooth::StartIfNeeded()
{
    if (m_value != m_target && m_step != 0 && m_milliseconds > 0 && IsLive() && !m_timer.IsRunning())
        m_timer.Start(std::chrono::milliseconds(m_milliseconds));
}

void CInstFloatSmooth::OnTick()
{
    const float step = std::abs(m_step);
    m_value = m_value > m_target ? std::max(m_value - step, m_target) : std::min(m_value + step, m_target);
    if (m_value == m_target || step == 0)
        m_timer.Stop();
    Out(0).SendTrigger(NewTriggerId());
}

void CInstFloatSmooth::Refresh()
{
    m_value = m_target = In(kTarget).GetFloat(NewTriggerId());
    m_hasValue = true;
    m_milliseconds = In(kRate).GetInt(NewTriggerId());
    m_step = In(kStep).GetFloat(NewTriggerId());
}

/// Others are refreshed before it, and ask for its value.
void CInstFloatSmooth::Update(const ValueRequest&)
{
    if (GetSynth().IsLoading())
        Refresh();
}

void CInstFloatSmooth::OnInputLinksChanged(int)
{
    if (!In(kTarget).IsLinked() || !In(kRate).IsLinked() || !In(kStep).IsLinked())
        m_timer.Stop();
}
