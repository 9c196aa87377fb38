#pragma once

#include "model/wiring/input.h"
#include "model/wiring/output.h"

#include <set>

/// What links join. Ports and selectors are a part of the wire, and have no say in what goes over it unless the user
/// chose their type. It ends at a name: wireless links and buses join only what fits.
class Wire {
public:
    std::vector<const CInstOutput*> sources;
    std::vector<const CInstInput*> consumers;
    InstList relays; ///< what it leads through

    bool goesAllTheWay = false; ///< past names and chosen types, and out to the devices
    bool onlySelected = false;  ///< on its way to the consumers, past no branch that a selector has switched off
    bool comesByName = false;
    bool entersSchematic = false, leavesSchematic = false;  ///< by the outermost module's connectors
    bool copiesSources = false, copiesForConsumers = false; ///< a relay on that side does, in single precision

    /// A connector stands for itself, or for the ends of the wire that it is a part of.
    void AddSource(const CInstOutput& output);
    void AddConsumer(const CInstInput& input);
    /// The same for all that is linked to it.
    void AddSourcesOf(const CInstInput& input);
    void AddConsumersOf(const CInstOutput& output);

    /// What becomes of a connector that follows the wire, and has been `current`.
    ConnectorType TypeFor(ConnectorType current) const;
    void SettleRelays() const;

private:
    ConnectorType GetType() const;

    std::set<const Connector*> m_seen;
};
