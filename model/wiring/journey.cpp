#include "model/wiring/journey.h"

#include <algorithm>

namespace {

/// A link is within itself a few times without any loop: a trigger is answered by a pull, a click by a redraw.
constexpr int kRoundsOfALoop = 6;
/// A loop passes every depth, so it is enough to look at some.
constexpr size_t kStepsBetweenLooks = 8;
constexpr std::chrono::milliseconds kTimeForALoop{250};

uint64_t lastNumber = 0;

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

    if (m_loopDepth != 0 || m_path.size() % kStepsBetweenLooks != 0 ||
        std::ranges::count(m_path, link) < kRoundsOfALoop)
        return;
    m_loopDepth = m_path.size();
    if (!m_hasFrozen)
        m_deadline = Clock::now() + kTimeForALoop;
}
