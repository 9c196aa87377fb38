#include "model/wiring/journey.h"

#include <algorithm>
#include <bit>

namespace {

/// A link is within itself a few times without any loop: a trigger is answered by a pull, a click by a redraw.
constexpr int kRoundsOfALoop = 6;
constexpr std::chrono::milliseconds kTimeForALoop{250};
/// A loop that has used up its time is often set off again at once, by a ticker, and the window must still answer.
constexpr std::chrono::milliseconds kWariness{1000}, kTimeWhileWary{25};

uint64_t lastNumber = 0;
Clock::time_point waryUntil;

Clock::time_point NewDeadline()
{
    const Clock::time_point now = Clock::now();
    return now + (now < waryUntil ? kTimeWhileWary : kTimeForALoop);
}

/// A loop passes every depth, so it is enough to look at some; at fewer where a look is long, as in a chain of streams.
bool IsWorthALook(size_t depth)
{
    const size_t stepsBetweenLooks = std::max<size_t>(8, std::bit_floor(depth) / 4);
    return (depth & (stepsBetweenLooks - 1)) == 0;
}

} // namespace

Journey Journey::current;

void Journey::RenewAllowance()
{
    m_allowance = {.errand = ++lastNumber};
}

void Journey::Enter(const CLink* link)
{
    auto& [number, path, loopDepth, loopStart] = m_way;
    if (IsIdle())
        RenewAllowance();
    if (path.empty())
        number = ++lastNumber;
    path.push_back(link);

    if (loopDepth != 0 || !IsWorthALook(path.size()) || std::ranges::count(path, link) < kRoundsOfALoop)
        return;
    loopDepth = path.size();
    if (loopStart != 0) // another branch of the same loop
        return;
    loopStart = std::ranges::find(path, link) - path.begin() + 1;
    if (!m_allowance.hasFrozen)
        m_allowance.deadline = NewDeadline();
}

void Journey::NoteFrozenLink()
{
    if (!std::exchange(m_allowance.hasFrozen, true) && m_way.loopStart == 0)
        m_allowance.deadline = NewDeadline();
    if (m_allowance.lineage)
        *m_allowance.lineage->m_hasRunAway = true;
    if (m_way.loopDepth != 0)
        m_way.loopDepth = m_way.loopStart; // its values may grow on the way back, to the very end
    if (IsOverdue())
        waryUntil = Clock::now() + kWariness;
}

std::optional<Journey::Lineage> Journey::HandDown()
{
    if (IsIdle())
        return Lineage();
    std::optional<Lineage>& lineage = m_allowance.lineage;
    if (!lineage)
        *(lineage = Lineage())->m_hasRunAway = m_allowance.hasFrozen;
    return m_allowance.isHeir && lineage->HasRunAway() ? std::nullopt : lineage;
}

Journey::Errand::Errand(const Lineage& lineage) : Errand()
{
    Allowance& allowance = current.m_allowance;
    allowance.lineage = lineage;
    allowance.isHeir = true;
    allowance.hasFrozen |= lineage.HasRunAway();
}
