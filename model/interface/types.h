#pragma once

#include "catalogue/connector_type.h"
#include "model/interface/views.h"

/// Some connectors take their type from what they are linked to: a Template becomes anything, a Stream becomes Poly or
/// Mono. A change of links is announced downstream, and the consumer that hears it tells its sources what it needs.
class InstTypes : public InstViews {
public:
    virtual void L2R_ReLinkAll(int id, int in) = 0;
    virtual void R2L_SetInOutType(int id, ConnectorType type, int out) = 0;
    virtual ConnectorType L2R_GetTemplateType(int id, int in) { return ConnectorType::None; }

    /// The user's choice of a type, for the connectors that offer one.
    virtual bool IsInputTypeChoosable(int in) const { return false; }
    virtual bool IsOutputTypeChoosable(int out) const { return false; }
    virtual void SetInputType(int in, ConnectorType type) = 0;
    virtual void SetOutputType(int out, ConnectorType type) = 0;
};
