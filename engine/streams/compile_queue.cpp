#include "engine/streams/compile_queue.h"

#include "model/wiring/journey.h"

namespace {

/// A selector whose index is another at every pull would never let the work end.
constexpr int kMostInARow = 8;
/// An event that comes by a thousand ways, or goes round a loop, must not cost a thousand compiles.
constexpr int kMostForOneCause = 16;

} // namespace

void CompileQueue::Add(CompileOrder order)
{
    order |= m_waiting.value_or(CompileOrder());
    m_waiting = order;
    if (m_compiling || m_closed > 0)
        return;
    if (CountForEvent())
        m_eventIsOver.Ring();
    else
        Work();
}

bool CompileQueue::CountForEvent()
{
    const Journey& journey = Journey::current;
    if (std::exchange(m_lastCause, journey.GetCauseNumber()) != journey.GetCauseNumber())
        m_compilesForCause = 0;
    return journey.IsUnderWay() && ++m_compilesForCause > kMostForOneCause;
}

void CompileQueue::Work()
{
    if (m_compiling || m_closed > 0 || !m_waiting)
        return;
    {
        const ScopedValue compiling(m_compiling, true);
        const Journey::OutsideLoops outside;
        for (int round = 0; round < kMostInARow && m_waiting; ++round)
            m_compile(*std::exchange(m_waiting, std::nullopt));
        m_waiting.reset();
    }
    m_finish();
}

bool CompileQueue::DoBetween(const std::function<void()>& passes)
{
    if (m_compiling)
        return false;
    {
        const ScopedValue compiling(m_compiling, true);
        const Journey::OutsideLoops outside;
        passes();
    }
    Work();
    return true;
}

void CompileQueue::Open()
{
    --m_closed;
    if (m_waiting)
        Add({}); // and not Work(), which doesn't count the event's compiles
}
