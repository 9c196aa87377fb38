#pragma once

#include "platform/scope.h"
#include "platform/threads/clock.h"

#include <cstdint>
#include <memory>
#include <vector>

class CLink;
class CSynth;

/// All that happens until a call that came from outside the schematic returns.
///
/// It sees a loop in the links that it is within. All loops share a quarter of a second, which they get back at a tenth
/// of the clock's pace, so what a long loop ends with may differ from run to run. Work without a loop takes as long as
/// it likes.
class Journey {
public:
    static Journey current;

    class Step;
    class Cause;
    class ByHand;
    class OutsideLoops;
    class Pause;
    /// This one, or one that pauses.
    static bool IsAnyUnderWay() { return current.IsUnderWay() || s_paused > 0; }
    /// This one, or one that waits in a dialog, and so beneath the caller. One that sleeps has a stack of its own.
    static bool IsAnyOnStack() { return current.IsUnderWay() || current.m_interrupts; }
    /// When a pause ended, of whichever journey: until then the window had its turns.
    static Clock::time_point GetLastPause() { return s_lastPause; }

    /// Never 0.
    uint64_t GetNumber() const { return m_way.number; }
    /// The same for all journeys of one cause.
    uint64_t GetCauseNumber() const { return m_causeNumber; }
    bool IsCausedBy(uint64_t number) const { return m_causeNumber == number && (m_causes > 0 || IsUnderWay()); }
    bool IsUnderWay() const { return !m_way.path.empty(); }
    bool IsInLoop() const { return m_way.loopStart != 0; }
    /// Whether it is within a loop, and the loops' time is up.
    bool IsOverdue() const { return IsInLoop() && Clock::now() - s_settled > timeForLoops - s_timeInLoops; }

    /// All loops share this. A test that needs what they end with sets more.
    static inline Clock::duration timeForLoops = std::chrono::milliseconds(250);

private:
    struct Way {
        uint64_t number = 0;
        std::vector<const CLink*> path; ///< only ever compared: a link may go while it carries
        size_t loopStart = 0;           ///< how long the path was in the loop's first round
    };

    void Enter(const CLink* link);
    void Leave();
    /// Adds the time since the last call to what the loops have used up, or gives it back.
    void SettleTime() const;

    static Clock::duration s_timeInLoops;
    static Clock::time_point s_settled;
    static inline uint64_t s_lastNumber = 0;
    static inline int s_paused = 0;
    static inline Clock::time_point s_lastPause;

    Way m_way;
    int m_loops = 0;  ///< more than one when work outside of them has its own
    int m_causes = 0; ///< held within each other; the first is the one that counts
    uint64_t m_causeNumber = 0;
    ByHand* m_hand = nullptr;
    bool m_interrupts = false; ///< one that pauses
};

/// Held while one cause sets off many journeys, as an edit does. A journey without one has a cause of its own.
class Journey::Cause {
public:
    Cause()
    {
        if (current.m_causes++ == 0 && !current.IsUnderWay())
            current.m_causeNumber = ++s_lastNumber;
    }
    ~Cause() { --current.m_causes; }
    Cause(const Cause&) = delete;
};

/// Held while the user's hand sets off journeys, by a click or in a drag. What they change is a step for undo, and what
/// they change after a pause is another. One that is held within another is a part of that one.
class Journey::ByHand {
public:
    explicit ByHand(CSynth& synth);
    ~ByHand();
    ByHand(const ByHand&) = delete;

    /// The step goes on for as long as the answer lives.
    std::shared_ptr<void> ShareStep() const { return current.m_hand->m_step; }

private:
    friend class Pause;
    void BeginStep();

    CSynth& m_synth;
    std::shared_ptr<void> m_step;
};

/// Held while a link carries a call.
class Journey::Step {
public:
    explicit Step(const CLink* link) { current.Enter(link); }
    ~Step() { current.Leave(); }
    Step(const Step&) = delete;
};

/// Held for work that must be done whole, though a loop may have set it off. The loop pays for its time.
class Journey::OutsideLoops {
    Cause m_cause;
    ScopedValue<Way> m_way{current.m_way, {}};
};

/// Held while the current journey sleeps halfway, or waits in a dialog. Others come and go meanwhile.
class Journey::Pause {
public:
    Pause();
    ~Pause();
    Pause(const Pause&) = delete;

    /// What comes after it is no longer the hand's work.
    void EndHandWork() { m_journey.m_hand = nullptr; }

private:
    Journey m_journey;
};
