#pragma once

#include "model/inst.h"

/// Builds components by their kind. The model only knows that there is one; components/factory.cpp knows the classes.
class ComponentFactory {
public:
    /// Null for a kind that has no component. The new component is not yet among its parent's children.
    virtual std::unique_ptr<CInst> Create(Kind kind, CInstCustom& parent, Point at) const = 0;

protected:
    ~ComponentFactory() = default;
};
