#pragma once

#include "model/inst.h"

#include <span>

/// Builds components by their kind. The model only knows that there is one; components/factory.cpp knows the classes.
class ComponentFactory {
public:
    /// Null for a kind that has no component. The new component is not yet among its parent's children.
    virtual std::unique_ptr<CInst> Create(Kind kind, CInstCustom& parent, Point at) const = 0;

protected:
    ~ComponentFactory() = default;
};

/// Each folder of components keeps a list of these, which the factory matches with the catalogue's class names.
struct ClassEntry {
    const char* name;
    std::unique_ptr<CInst> (*create)(const Placement& placement);
};

template <class T>
std::unique_ptr<CInst> CreateComponent(const Placement& placement)
{
    return std::make_unique<T>(placement);
}

#define CLASS(T) (ClassEntry{#T, CreateComponent<T>})

/// The components that belong to the model itself.
std::span<const ClassEntry> GetModelClasses();
