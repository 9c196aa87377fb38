#include "model/wiring/journey.h"

#include "model/schematic_view.h"
#include "model/synth.h"
#include "model/wiring/change_watch.h"

#include <algorithm>
#include <bit>

namespace {

/// A link is within itself a few times without any loop: a trigger is answered by a pull, a click by a redraw.
constexpr int kRoundsOfALoop = 6;
/// A loop that has used up its time is often set off again at once, by a ticker, and the window must still answer.
constexpr int kPaceOfReturn = 10;

/// A loop passes every depth, so it is enough to look at some; at fewer where a look is long, as in a chain of streams.
bool IsWorthALook(size_t depth)
{
    constexpr size_t kUsualSteps = 8; // all are powers of two
    return depth % kUsualSteps == 0 && (depth & (std::max(kUsualSteps, std::bit_floor(depth) / 2) - 1)) == 0;
}

/// Whether the last link has been passed so often. Few steps get here, and the others needn't pay for it.
[[gnu::noinline]] bool HasGoneRound(const std::vector<const CLink*>& path)
{
    return std::ranges::count(path, path.back()) >= kRoundsOfALoop;
}

} // namespace

Journey Journey::current;
Clock::duration Journey::s_timeInLoops;
Clock::time_point Journey::s_settled;

void Journey::SettleTime() const
{
    const Clock::time_point now = Clock::now();
    const Clock::duration passed = now - std::exchange(s_settled, now);
    s_timeInLoops = std::clamp(s_timeInLoops + (m_loops > 0 ? passed : -passed / kPaceOfReturn), Clock::duration(),
                               timeForLoops);
}

void Journey::Enter(const CLink* link)
{
    auto& [number, path, loopStart] = m_way;
    if (path.empty()) {
        number = ++s_lastNumber;
        if (m_causes == 0)
            m_causeNumber = number;
    }
    path.push_back(link);
    if (loopStart != 0 || !IsWorthALook(path.size()) || !HasGoneRound(path))
        return;
    SettleTime();
    ++m_loops;
    loopStart = std::ranges::find(path, link) - path.begin() + 1;
}

void Journey::Leave()
{
    auto& [number, path, loopStart] = m_way;
    if (path.size() == loopStart) {
        SettleTime();
        --m_loops;
        loopStart = 0;
    }
    path.pop_back();
}

Journey::ByHand::ByHand(CSynth& synth) : m_synth(synth)
{
    if (current.m_hand)
        return;
    current.m_hand = this;
    BeginStep();
}

Journey::ByHand::~ByHand()
{
    if (current.m_hand == this)
        current.m_hand = nullptr;
}

void Journey::ByHand::BeginStep()
{
    if (SchematicView* view = m_synth.GetView())
        m_step = view->StartHandWork();
}

Journey::Pause::Pause()
{
    current.SettleTime();
    m_journey = std::exchange(current, {});
    current.m_interrupts = true;
    ++s_paused;
    changeWatch = nullptr; // what comes next may be done by the user, in a dialog
    if (m_journey.m_hand)
        m_journey.m_hand->m_step.reset();
}

Journey::Pause::~Pause()
{
    if (m_journey.m_hand)
        m_journey.m_hand->BeginStep();
    current.SettleTime();
    current = std::move(m_journey);
    --s_paused;
    s_lastPause = Clock::now();
}
