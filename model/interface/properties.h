#pragma once

#include "model/interface/presets.h"

/// A component can offer its value as a row on the properties panel of a module around it. The row is a small module
/// of its own, which exists while that panel is open.
class InstProperties : public InstPresets {
public:
    /// Whether it can have a row, and whether it has one.
    virtual bool PropIsEditable() const { return false; }
    virtual bool PropIsShown() const { return false; }
    /// The row's module, while there is one.
    virtual CInstCustom* PropGetDialog() const { return nullptr; }

    /// Gives it a row, or takes that away.
    virtual void PropOpen() {}

    virtual void PropCreate() {}
    /// The row is to show the component's value.
    virtual void PropWrite() {}
    /// The row has a new value for the component.
    virtual void PropSetText(int id) {}
    virtual void PropDestroy() {}

    /// Whether it has an edit box that the keyboard can step to.
    virtual bool PropIsMultiLine() const { return false; }
    /// Opens that box for typing.
    virtual void PropApply() {}
};
