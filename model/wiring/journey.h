#pragma once

#include "platform/scope.h"
#include "platform/threads/clock.h"

#include <cstdint>
#include <vector>

class CLink;

/// All that happens until a call that came from outside the schematic returns.
///
/// It sees a loop in the links that it is within. All loops share a quarter of a second, which they get back at a tenth
/// of the clock's pace. Work without a loop takes as long as it likes.
class Journey {
public:
    static Journey current;

    class Step;
    class Errand;
    class Detour;
    class Rest;
    /// This one, or one that rests.
    static bool IsAnyUnderWay() { return current.IsUnderWay() || s_resting > 0; }
    /// When a rest ended, of whichever journey: until then the window had its turns.
    static Clock::time_point GetLastRest() { return s_lastRest; }

    /// Never 0.
    uint64_t GetNumber() const { return m_way.number; }
    /// The same for all journeys of one errand.
    uint64_t GetErrandNumber() const { return m_errandNumber; }
    bool IsInErrand(uint64_t number) const { return m_errands > 0 && m_errandNumber == number; }
    bool IsUnderWay() const { return !m_way.path.empty(); }
    bool IsInLoop() const { return m_way.loopStart != 0; }
    /// Whether it is within a loop, and the loops' time is up.
    bool IsOverdue() const { return IsInLoop() && Clock::now() - s_settled > s_timeForLoops; }

private:
    struct Way {
        uint64_t number = 0;
        std::vector<const CLink*> path; ///< only ever compared: a link may go while it carries
        size_t loopStart = 0;           ///< how long the path was in the loop's first round
    };

    void Enter(const CLink* link);
    void Leave();
    /// Takes the time since the last call from the loops' share, or gives it back.
    void SettleTime() const;

    static Clock::duration s_timeForLoops;
    static Clock::time_point s_settled;
    static inline uint64_t s_lastNumber = 0;
    static inline int s_resting = 0;
    static inline Clock::time_point s_lastRest;

    Way m_way;
    int m_loops = 0; ///< more than one when a detour out of a loop has its own
    int m_errands = 0;
    uint64_t m_errandNumber = 0;
};

/// Held while one cause sets off many journeys, as an edit does.
class Journey::Errand {
public:
    Errand()
    {
        if (current.m_errands++ == 0)
            current.m_errandNumber = ++s_lastNumber;
    }
    ~Errand() { --current.m_errands; }
    Errand(const Errand&) = delete;
};

/// Held while a link carries a call.
class Journey::Step {
public:
    explicit Step(const CLink* link) { current.Enter(link); }
    ~Step() { current.Leave(); }

private:
    Errand m_errand;
};

/// Held for work that must be done whole, though a loop may have set it off. The loop pays for its time.
class Journey::Detour {
    Errand m_errand;
    ScopedValue<Way> m_way{current.m_way, {}};
};

/// Held while the current journey sleeps halfway, or waits in a dialog. Others come and go meanwhile.
class Journey::Rest {
public:
    Rest();
    ~Rest();
    Rest(const Rest&) = delete;

private:
    Journey m_journey;
};
