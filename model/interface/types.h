#pragma once

#include "model/interface/views.h"

class CInstOutput;
class Wire;

using OutputList = std::vector<CInstOutput*>;

/// Some connectors take their type from what they are linked to: a Template becomes anything, a Stream becomes Poly or
/// Mono.
class InstTypes : public InstViews {
public:
    /// Adds what feeds an output, or what an input feeds, by wires. A relay adds itself too, and settles its type
    /// whenever one of its wires changes.
    virtual void R2L_GetSources(Wire& wire, int out) = 0;
    virtual void L2R_GetConsumers(Wire& wire, int in) = 0;
    virtual void SettleType() {}

    /// For an output that is a bus: adds the outputs that feed the channel of this name. Bus Extract links itself to
    /// them, and everything else goes over those links.
    virtual void R2L_GetChannel(int id, const std::string& name, OutputList& found, int out) {}

    /// A change of links is announced downstream, and the consumer that hears it tells its sources what it needs.
    virtual void L2R_ReLinkAll(int id, int in) = 0;
    virtual void R2L_SetInOutType(int id, ConnectorType type, int out) = 0;

    /// The user's choice of a type, for the connectors that offer one.
    virtual bool IsInputTypeChoosable(int in) const { return false; }
    virtual bool IsOutputTypeChoosable(int out) const { return false; }
    virtual void SetInputType(int in, ConnectorType type) = 0;
    virtual void SetOutputType(int out, ConnectorType type) = 0;
};
