#include "components/data/triggers/counters.h"

#include "components/data/triggers/patience.h"
#include "model/synth.h"
#include "model/wiring/link.h"

namespace {

constexpr int kVersionWithSettings = 102;
constexpr int kMostLimitedSteps = 1000;

} // namespace

// Counter Advanced

void CInstCounterUpDown::L2R_Trigger(int id, int in)
{
    const int before = m_value;
    if (in == kStep)
        Step();
    else if (in == kReset)
        Reset();
    else
        ReadSetting(in);

    if (in == kMax || in == kMin)
        m_value = Clamped(m_value);
    if (m_value != before)
        Out(kValue).SendTrigger(id);
}

void CInstCounterUpDown::Step()
{
    const bool counts = m_type >= kUp && m_type <= kUpAndDown;
    const bool up = m_type == kUpAndDown ? m_goingUp : m_type == kUp;
    const int64_t before = m_value, limit = up ? m_max : m_min;
    const int next = !counts ? before : up ? std::min(before + 1, limit) : std::max(before - 1, limit);

    m_value = std::max(std::min(next, m_max), m_min);
    if (!counts || next != limit)
        return;
    if (m_type == kUpAndDown)
        m_goingUp = !up;
    if (before != limit)
        Out(up ? kReachedMax : kReachedMin).SendTrigger(NewTriggerId());
}

void CInstCounterUpDown::Reset()
{
    m_goingUp |= m_type == kUpAndDown;
    if (std::exchange(m_value, m_start) != m_start && (m_start == m_min || m_start == m_max))
        Out(m_start == m_min ? kReachedMin : kReachedMax).SendTrigger(NewTriggerId());
}

void CInstCounterUpDown::ReadSetting(int in)
{
    const auto read = [&](int input, int unlinked) {
        return In(input).IsLinked() ? In(input).GetInt(NewTriggerId()) : unlinked;
    };
    if (in == kMax)
        m_max = read(kMax, kNoMax);
    if (in == kMin)
        m_min = read(kMin, 0);
    if (in == kType)
        m_type = read(kType, kUp);
    else
        m_start = Clamped(read(kStart, m_min));
}

void CInstCounterUpDown::OnInputLinksChanged(int in)
{
    if (in >= kMax)
        L2R_Trigger(NewTriggerId(), in);
}

void CInstCounterUpDown::Refresh()
{
    if (m_settingsMissing)
        for (const int in : {kMax, kMin, kType})
            ReadSetting(in);
}

void CInstCounterUpDown::SaveExtra(ArchiveWriter& archive)
{
    archive.WriteI32(m_value);
    archive.WriteBool(m_goingUp);
    for (const int setting : {m_max, m_min, m_type, m_start})
        archive.WriteI32(setting);
}

void CInstCounterUpDown::LoadExtra(ArchiveReader& archive, int version)
{
    m_value = archive.ReadI32();
    m_goingUp = archive.ReadBool();
    m_settingsMissing = version < kVersionWithSettings;
    if (m_settingsMissing)
        return;
    for (int* setting : {&m_max, &m_min, &m_type, &m_start})
        *setting = archive.ReadI32();
}

// Int Loop

void CInstIntLoop::L2R_Trigger(int id, int in)
{
    if (in == kStart && m_running)
        CLink::FreezeThoseThatPushed(In(kStart).Links(), id);
    else if (in == kStart)
        Run(id);
}

void CInstIntLoop::Run(int id)
{
    const ScopedValue running(m_running, true);
    const bool limited = !In(kNoLimit).GetBoolean(id);
    const int wanted = In(kCount).GetInt(NewTriggerId()), first = In(kFirst).GetInt(NewTriggerId());
    const int count = limited ? std::min(wanted, kMostLimitedSteps) : wanted;

    // Where the steps sleep, the loop may be deleted or closed between two of them.
    Patience patience(*this);
    for (int step = 0; step < count && IsLive() && !GetSynth().IsClosing() && !patience.IsOver(); ++step) {
        m_value = first + step;
        Out(kValue).SendTrigger(NewTriggerId());
        Out(kStep).SendTrigger(NewTriggerId());
    }
    Out(kFinished).SendTrigger(NewTriggerId());
}
