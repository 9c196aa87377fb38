#pragma once

#include "model/once_per_id.h"
#include "model/wiring/input.h"
#include "model/wiring/journey.h"
#include "model/wiring/link_points.h"
#include "model/wiring/output.h"
#include "platform/weak_ref.h"

#include <cstdint>

/// Joins an output, its start, to an input, its end. It holds no value: pulls and pushes travel over it, and it is
/// where a schematic's loops are broken.
class CLink : public Watchable {
public:
    /// Positions in the link lists of the start and the end.
    struct Orders {
        int start = 0;
        int end = 0;
        bool operator==(const Orders&) const = default;
    };

    /// Goes behind the other links of both connectors, and tells neither end. See Connector::SortLinks for `stored`.
    CLink(CInstOutput& start, CInstInput& end);
    CLink(CInstOutput& start, CInstInput& end, Orders stored);
    ~CLink();
    CLink(const CLink&) = delete;

    CInstOutput& Start() const { return static_cast<CInstOutput&>(*m_start); }
    CInstInput& End() const { return static_cast<CInstInput&>(*m_end); }
    Orders GetOrders() const;
    /// As its record would have it. The orders count from the next SortLinks of its ends.
    void Arrange(Orders orders, const std::vector<Point>& bends);

    /// Else it has ended, as it does with either connector. It has no ends any more, and only waits to be thrown away.
    bool IsAttached() const { return m_start; }

    /// Ends the link, and tells its ends; but not the one that is leaving the schematic, which is to stay as it is.
    void Disconnect(const Connector* leaving = nullptr);
    /// Tells the start and then the end that their links have changed.
    void NotifyEnds();
    /// The same for links that came together and were arranged. Before an end asks for a value, all of them are in
    /// their order, and what they lead through has its type.
    static void NotifyEndsOf(const std::vector<WeakRef<CLink>>& links);

    // Travel

    /// Makes a call on the link's behalf, or answers the neutral value when it is refused.
    template <class Call>
    auto Carry(Call call) -> decltype(call())
    {
        const Journey::Step step(this);
        return AdmitCall() ? call() : decltype(call())();
    }

    /// Whether an event or a pull is on its way.
    static bool IsAnyCarrying() { return Journey::IsAnyUnderWay(); }

    /// Count how often one id comes by: after a thousand repeats the link freezes, and a hundred later it refuses.
    bool AdmitPush(int id) { return Admit(m_pushes, id); }
    bool AdmitPull(int id) { return Admit(m_pulls, id); }
    /// A collection crosses a link once, whichever way.
    bool AdmitCollection(int id) { return m_collection.Enter(id); }

    /// A frozen link shows that it closes a loop.
    enum class Until {
        NextId,      ///< it still carries
        JourneysEnd, ///< it refuses every call, so that a loop with branches unwinds instead of trying them all
    };
    void Freeze(Until until);
    bool IsFrozen() const { return m_frozenIn != 0; }
    /// Until the current journey ends.
    bool IsRefusing() const { return Journey::current.IsUnderWay() && m_frozenIn == Journey::current.GetNumber(); }
    /// For a component that sees by itself that this trigger is one too many.
    static void FreezeThoseThatPushed(const LinkList& links, int id);

    bool HoldsCapture() const { return m_holdsCapture; }
    void SetHoldsCapture(bool holds) { m_holdsCapture = holds; }

    // Looks

    CLinkPoints& BendPoints() { return m_bendPoints; }
    const CLinkPoints& BendPoints() const { return m_bendPoints; }

    enum class Paper { Usual, White };
    void Draw(Graphics& graphics, float zoom, Paper paper) const;
    /// The pixels that it runs through, close enough to be joined by straight lines.
    std::vector<PointF> GetCourse(float zoom) const;

private:
    friend class Connector;

    struct Repeats {
        int id = -1;
        int count = 0;
    };

    bool AdmitCall();
    bool Admit(Repeats& repeats, int id);
    int StoredOrderAt(const Connector& connector) const;
    void Sever();

    Connector* m_start;
    Connector* m_end;
    Orders m_stored;
    bool m_holdsCapture = false;
    Repeats m_pushes, m_pulls;
    OncePerId m_collection;
    uint64_t m_frozenIn = 0; ///< the number of the journey, or kUntilNextId
    CLinkPoints m_bendPoints;
};
