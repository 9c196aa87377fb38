#pragma once

#include "platform/scope.h"
#include "platform/threads/clock.h"

#include <cstdint>
#include <memory>
#include <optional>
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

    /// What an errand hands down to the work that it leaves for later, and that to its own. A loop may go that way too.
    class Lineage {
    public:
        /// Whether any of the family has frozen a link.
        bool HasRunAway() const { return *m_hasRunAway; }

    private:
        friend class Journey;
        std::shared_ptr<bool> m_hasRunAway = std::make_shared<bool>();
    };

    /// For work that is left for later. Nothing, when it must not be: this is such work itself, and of a runaway loop.
    std::optional<Lineage> HandDown();

    class Errand;
    class Detour;
    class Rest;
    /// This one, or one that rests.
    static bool IsAnyUnderWay() { return current.IsUnderWay() || s_resting > 0; }

    /// Never 0.
    uint64_t GetNumber() const { return m_way.number; }
    /// The same for all journeys of one errand.
    uint64_t GetErrandNumber() const { return m_allowance.errand; }
    bool IsUnderWay() const { return !m_way.path.empty(); }
    bool IsInLoop() const { return m_way.loopDepth != 0; }
    /// Whether it is within a loop whose time is up.
    bool IsOverdue() const { return IsInLoop() && Clock::now() > m_allowance.deadline; }
    /// A loop has run away: those that come after it get no time of their own.
    void NoteFrozenLink();

private:
    struct Way {
        uint64_t number = 0;
        std::vector<const CLink*> path; ///< only ever compared: a link may go while it carries
        size_t loopDepth = 0;           ///< from where on the path it is timed
        size_t loopStart = 0;           ///< the loop's first round
    };

    struct Allowance {
        uint64_t errand = 0;
        Clock::time_point deadline;
        bool hasFrozen = false;
        std::optional<Lineage> lineage;
        bool isHeir = false;
    };

    bool IsIdle() const { return m_errands == 0 && !IsUnderWay(); }
    void RenewAllowance();
    void Enter(const CLink* link);
    void Leave()
    {
        if (m_way.path.size() == m_way.loopDepth)
            m_way.loopDepth = 0;
        if (m_way.path.size() == m_way.loopStart)
            m_way.loopStart = 0;
        m_way.path.pop_back();
    }

    static inline int s_resting = 0;

    Way m_way;
    Allowance m_allowance;
    int m_errands = 0;
};

/// Held while one cause sets off many journeys, as an edit does. Their loops share the quarter of a second.
/// A journey outside of any is an errand of its own.
class Journey::Errand {
public:
    Errand()
    {
        if (current.IsIdle())
            current.RenewAllowance();
        ++current.m_errands;
    }
    /// For work that was left for later.
    explicit Errand(const Lineage& lineage);
    ~Errand() { --current.m_errands; }
    Errand(const Errand&) = delete;
};

/// Held for work that must be done whole, though a loop may have set it off. Loops of its own get no new time.
class Journey::Detour {
    Errand m_errand;
    ScopedValue<Way> m_way{current.m_way, {}};
};

/// Held while the current journey sleeps halfway, or waits in a dialog. Others come and go meanwhile, and its time
/// stands still.
class Journey::Rest {
public:
    Rest() { ++s_resting; }
    ~Rest()
    {
        --s_resting;
        current = std::move(m_journey);
        current.m_allowance.deadline += Clock::now() - m_start;
    }
    Rest(const Rest&) = delete;

private:
    Journey m_journey = std::exchange(current, {});
    Clock::time_point m_start = Clock::now();
};
