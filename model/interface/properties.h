#pragma once

#include "model/interface/presets.h"

/// A component can offer its value as a row on the properties panel of a module around it. The row is a small module
/// of its own, which exists while it is visible.
class InstProperties : public InstPresets {
public:
    /// Whether it can have a row, and whether it has one.
    virtual bool PropIsEditable() const { return false; }
    virtual bool PropIsShown() const { return false; }
    /// The row's module, while there is one.
    virtual CInstCustom* PropGetDialog() const { return nullptr; }

    /// Gives it a row, or takes that away.
    virtual void PropToggle() {}
    /// Makes the row's module, for a path that leads into it.
    virtual void PropCreate() {}
    /// The row has a new value for the component.
    virtual void PropReadRow(int id) {}

    /// Whether it has an edit box that the keyboard can step to.
    virtual bool PropIsMultiLine() const { return false; }
    /// Opens that box for typing.
    virtual void PropStartEdit() {}
};
