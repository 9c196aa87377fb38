#include "model/wiring/link.h"

#include "model/inst.h"
#include "model/synth.h"
#include "model/wiring/wire.h"
#include "platform/threads/stack.h"

namespace {

constexpr int kRepeatsToFreeze = 1000;
constexpr int kRepeatsToRefuse = 1100;
constexpr uint64_t kUntilNextId = -1; ///< no journey has this number

int PositionIn(const LinkList& links, const CLink* link)
{
    return std::ranges::find(links, link) - links.begin();
}

} // namespace

CLink::CLink(CInstOutput& start, CInstInput& end)
    : CLink(start, end, {static_cast<int>(start.m_links.size()), static_cast<int>(end.m_links.size())})
{
}

CLink::CLink(CInstOutput& start, CInstInput& end, Orders stored) : m_start(&start), m_end(&end), m_stored(stored)
{
    start.m_links.push_back(this);
    end.m_links.push_back(this);
}

CLink::~CLink()
{
    Sever();
}

CLink::Orders CLink::GetOrders() const
{
    return {PositionIn(m_start->m_links, this), PositionIn(m_end->m_links, this)};
}

void CLink::Arrange(Orders orders, const std::vector<Point>& bends)
{
    m_stored = orders;
    CLinkPoints points; // `bends` may be the link's own
    for (const Point bend : bends)
        points.Add(bend);
    m_bendPoints = std::move(points);
}

int CLink::StoredOrderAt(const Connector& connector) const
{
    return &connector == m_start ? m_stored.start : m_stored.end;
}

void CLink::NotifyEnds()
{
    const Journey::Step step(this); // what the ends set off is an event like any other
    Start().OnLinkChanged();
    if (IsAttached())
        End().OnLinkChanged();
}

void CLink::NotifyEndsOf(const std::vector<WeakRef<CLink>>& links)
{
    const auto each = [&](auto call) {
        for (const auto& link : links)
            if (link && link->IsAttached())
                call(*link.Get());
    };
    each([](CLink& link) {
        link.Start().SortLinks();
        link.End().SortLinks();
        Wire wire;
        wire.AddSource(link.Start());
        wire.AddConsumer(link.End());
        wire.SettleRelays();
    });
    each([](CLink& link) { link.NotifyEnds(); });
}

void CLink::Disconnect(const Connector* leaving)
{
    if (!IsAttached())
        return;
    CInstOutput& start = Start();
    CInstInput& end = End();
    Sever();
    if (start.GetOwner().GetSynth().IsRewiring()) // another link follows
        return;
    const Journey::Step step(this);
    if (&start != leaving)
        start.OnLinkChanged();
    if (&end != leaving)
        end.OnLinkChanged();
}

void CLink::Sever()
{
    if (!IsAttached())
        return;
    for (Connector* connector : {m_start, m_end}) {
        LinkList& links = connector->m_links; // one that is leaving usually stands at the back
        links.erase(std::prev(std::find(links.rbegin(), links.rend(), this).base()));
    }
    m_start = m_end = nullptr;
}

bool CLink::AdmitCall()
{
    const Journey& journey = Journey::current;
    if (m_frozenIn != journey.GetNumber()) { // else a loop with branches unwinds, and asks often
        if (StackIsHalfUsed() || journey.IsOverdue())
            Freeze(Until::JourneysEnd);
        else if (m_frozenIn != kUntilNextId)
            m_frozenIn = 0;
    }
    return m_frozenIn != journey.GetNumber();
}

void CLink::Freeze(Until until)
{
    if (until == Until::JourneysEnd)
        m_frozenIn = Journey::current.GetNumber();
    else if (!IsFrozen())
        m_frozenIn = kUntilNextId;
}

bool CLink::Admit(Repeats& repeats, int id)
{
    if (id != repeats.id) {
        repeats = {id, 0};
        m_frozenIn = 0;
        return true;
    }
    if (!Journey::current.IsInLoop()) // many may ask for one value
        return true;
    if (repeats.count >= kRepeatsToFreeze)
        Freeze(Until::NextId);
    if (repeats.count > kRepeatsToRefuse)
        return false;
    ++repeats.count;
    return true;
}

void CLink::FreezeThoseThatPushed(const LinkList& links, int id)
{
    for (CLink* link : links)
        if (link->m_pushes.id == id)
            link->Freeze(Until::NextId);
}
