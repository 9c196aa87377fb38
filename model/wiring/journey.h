#pragma once

#include "platform/scope.h"
#include "platform/threads/clock.h"

#include <cstdint>
#include <vector>

class CLink;

/// All that happens until a call that came from outside the schematic returns.
///
/// It sees a loop in the links that it is within, and gives that a quarter of a second. Work without a loop takes as
/// long as it likes.
class Journey {
public:
    static Journey current;

    /// Held while a link carries a call.
    class Step {
    public:
        explicit Step(const CLink* link) { current.Enter(link); }
        ~Step() { current.Leave(); }
        Step(const Step&) = delete;
    };

    /// Held for work that must be done whole, though a loop may have set it off.
    static ScopedValue<Journey> Apart() { return {current, {}}; }

    class Rest;
    /// This one, or one that rests.
    static bool IsAnyUnderWay() { return current.IsUnderWay() || s_resting > 0; }

    /// Never 0.
    uint64_t GetNumber() const { return m_number; }
    bool IsUnderWay() const { return !m_path.empty(); }
    /// Whether it is within a loop whose time is up.
    bool IsOverdue() const { return m_loopDepth != 0 && Clock::now() > m_deadline; }
    /// A loop has run away: those that come after it get no time of their own.
    void NoteFrozenLink() { m_hasFrozen = true; }

private:
    void Enter(const CLink* link);
    void Leave()
    {
        if (m_path.size() == m_loopDepth)
            m_loopDepth = 0;
        m_path.pop_back();
    }

    static inline int s_resting = 0;

    uint64_t m_number = 0;
    std::vector<const CLink*> m_path; ///< only ever compared: a link may go while it carries
    size_t m_loopDepth = 0;           ///< where on the path the loop was seen
    Clock::time_point m_deadline;
    bool m_hasFrozen = false;
};

/// Held while the current journey sleeps halfway. Others come and go meanwhile, and its time stands still.
class Journey::Rest {
public:
    Rest() { ++s_resting; }
    ~Rest()
    {
        --s_resting;
        current = std::move(m_journey);
        current.m_deadline += Clock::now() - m_start;
    }
    Rest(const Rest&) = delete;

private:
    Journey m_journey = std::exchange(current, {});
    Clock::time_point m_start = Clock::now();
};
