#include "model/wiring/journey.h"

#include <algorithm>
#include <bit>

namespace {

/// A link is within itself a few times without any loop: a trigger is answered by a pull, a click by a redraw.
constexpr int kRoundsOfALoop = 6;
constexpr std::chrono::milliseconds kTimeForALoop{250};

uint64_t lastNumber = 0;

/// A loop passes every depth, so it is enough to look at some; at fewer where a look is long, as in a chain of streams.
bool IsWorthALook(size_t depth)
{
    const size_t stepsBetweenLooks = std::max<size_t>(8, std::bit_floor(depth) / 4);
    return (depth & (stepsBetweenLooks - 1)) == 0;
}

} // namespace

Journey Journey::current;

void Journey::Enter(const CLink* link)
{
    if (m_path.empty()) {
        m_number = ++lastNumber;
        m_deadline = {};
        m_hasFrozen = false;
    }
    m_path.push_back(link);

    if (m_loopDepth != 0 || !IsWorthALook(m_path.size()) || std::ranges::count(m_path, link) < kRoundsOfALoop)
        return;
    m_loopDepth = m_path.size();
    if (!m_hasFrozen)
        m_deadline = Clock::now() + kTimeForALoop;
}
