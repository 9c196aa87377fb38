#include "model/wiring/connector.h"

#include "model/inst.h"
#include "model/wiring/link.h"
#include "platform/text/numbers.h"

Connector::~Connector()
{
    while (!m_links.empty())
        m_links.back()->Sever();
}

void Connector::SetType(ConnectorType type)
{
    if (ToConnectorType(static_cast<int>(type)))
        m_pin.type = type;
}

void Connector::SetPinOffset(Point offset)
{
    m_pin.x = offset.x;
    m_pin.y = offset.y;
}

Point Connector::GetPos() const
{
    return m_owner.GetPos() + GetPinOffset();
}

void Connector::DrawPin(Graphics& graphics, float zoom, PointF ownerAt) const
{
    m_pin.Draw(graphics, zoom, ownerAt.x + m_pin.x, ownerAt.y + m_pin.y);
}

void Connector::DrawPinShadow(Graphics& graphics, float zoom, PointF ownerAt) const
{
    m_pin.DrawShadow(graphics, zoom, TruncateToInt(ownerAt.x + 0.5) + m_pin.x,
                     TruncateToInt(ownerAt.y + 0.5) + m_pin.y);
}

void Connector::MoveLink(int from, int to)
{
    if (std::min(from, to) < 0 || std::max(from, to) >= std::ssize(m_links))
        return;
    CLink* link = m_links[from];
    m_links.erase(m_links.begin() + from);
    m_links.insert(m_links.begin() + to, link);
}

void Connector::SortLinks()
{
    std::ranges::stable_sort(m_links, {}, [&](CLink* link) { return link->StoredOrderAt(*this); });
}

void Connector::EndLinks()
{
    while (!m_links.empty())
        m_links.back()->Disconnect(this);
}
