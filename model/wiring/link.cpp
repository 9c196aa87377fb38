#include "model/wiring/link.h"

#include "model/inst.h"
#include "platform/threads/stack.h"

namespace {

constexpr int kRepeatsToFreeze = 1000;
constexpr int kRepeatsToRefuse = 1100;
constexpr uint64_t kUntilNextId = -1; ///< no journey has this number

int PositionIn(const LinkList& links, const CLink* link)
{
    return std::ranges::find(links, link) - links.begin();
}

/// From the back, where a link that is leaving usually stands.
void Remove(LinkList& links, const CLink* link)
{
    links.erase(std::prev(std::find(links.rbegin(), links.rend(), link).base()));
}

} // namespace

CLink::CLink(CInstOutput& start, CInstInput& end)
    : CLink(start, end, {static_cast<int>(start.m_links.size()), static_cast<int>(end.m_links.size())})
{
}

CLink::CLink(CInstOutput& start, CInstInput& end, Orders stored) : m_start(&start), m_end(&end), m_remembered(stored)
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
    return m_attached ? Orders{PositionIn(m_start->m_links, this), PositionIn(m_end->m_links, this)} : m_remembered;
}

void CLink::Arrange(Orders orders, const std::vector<Point>& bends)
{
    m_remembered = orders;
    m_bendPoints.Clear();
    for (const Point bend : bends)
        m_bendPoints.Add(bend);
}

int CLink::RememberedOrderAt(const Connector& connector) const
{
    return &connector == m_start ? m_remembered.start : m_remembered.end;
}

void CLink::Disconnect()
{
    m_disconnected = true;
    FollowEnds();
}

void CLink::FollowEnds()
{
    if (IsSevered())
        return;
    const bool attach = !m_disconnected && !m_start->m_detached && !m_end->m_detached;
    if (attach == m_attached)
        return;

    m_remembered = GetOrders();
    for (Connector* connector : {m_start, m_end}) {
        LinkList& links = connector->m_links;
        if (attach) {
            Remove(connector->m_waitingLinks, this);
            links.insert(links.begin() + std::min<size_t>(RememberedOrderAt(*connector), links.size()), this);
        } else {
            Remove(links, this);
            connector->m_waitingLinks.push_back(this);
        }
    }
    m_attached = attach;
    m_holdsCapture = false;
    m_frozenIn = 0;
    NotifyEnds();
}

void CLink::NotifyEnds()
{
    const Journey::Step step(this); // what the ends set off is an event like any other
    // An end that has left hears nothing, so it comes back with the type that it had.
    if (!m_start->m_detached)
        Start().OnLinkChanged();
    if (!IsSevered() && !m_end->m_detached)
        End().OnLinkChanged();
}

void CLink::Sever()
{
    if (IsSevered())
        return;
    for (Connector* connector : {m_start, m_end})
        Remove(m_attached ? connector->m_links : connector->m_waitingLinks, this);
    m_start = m_end = nullptr;
    m_attached = false;
}

bool CLink::AdmitCall()
{
    const Journey& journey = Journey::current;
    if (StackIsHalfUsed() || journey.IsOverdue())
        Freeze(Until::JourneysEnd);
    else if (m_frozenIn != kUntilNextId && m_frozenIn != journey.GetNumber())
        m_frozenIn = 0;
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
