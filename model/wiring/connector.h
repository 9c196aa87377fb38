#pragma once

#include "catalogue/pin.h"
#include "platform/drawing/geometry.h"

#include <string>
#include <vector>

class CInst;
class CLink;

using LinkList = std::vector<CLink*>;

/// What inputs and outputs have in common: an owner, a type, a place on its body, and links in an order.
class Connector {
public:
    Connector(CInst& owner, const Pin& pin) : m_owner(owner), m_pin(pin) {}
    Connector(const Connector&) = delete;

    CInst& GetOwner() const { return m_owner; }
    int GetIndex() const { return m_index; }
    void SetIndex(int index) { m_index = index; }

    ConnectorType GetType() const { return m_pin.type; }
    /// None is no type to take: the connector stays as it is.
    void SetType(ConnectorType type);

    /// The name that it was given, else the text of its pin.
    std::string GetName() const { return m_name.empty() ? std::string(m_pin.text) : m_name; }
    void SetName(std::string name) { m_name = std::move(name); }

    /// In grid squares from its owner's position, and on the module's grid.
    Point GetPinOffset() const { return {m_pin.x, m_pin.y}; }
    void SetPinOffset(Point offset);
    Point GetPos() const;

    void DrawPin(Graphics& graphics, float zoom, PointF ownerAt) const;
    void DrawPinShadow(Graphics& graphics, float zoom, PointF ownerAt) const;

    /// In link order, which decides how their values combine and which component gets a trigger first.
    const LinkList& Links() const { return m_links; }
    bool IsLinked() const { return !m_links.empty(); }
    /// Does nothing unless both are positions in the list.
    void MoveLink(int from, int to);
    /// Puts links that were loaded into the order that their records state.
    void SortLinks();

    /// As the connector leaves the schematic.
    void EndLinks();

protected:
    /// Its links end with it.
    ~Connector();

private:
    friend class CLink;

    CInst& m_owner;
    Pin m_pin;
    std::string m_name;
    int m_index = 0;
    LinkList m_links;
};
