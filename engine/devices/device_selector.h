#pragma once

#include "model/bases/option_selector.h"

/// A component whose options are devices. What it has selected, it uses only while it is part of a finished schematic:
/// one that is half read, or deleted and waiting for undo, just remembers.
class DeviceSelector : public CInstOptionSelector {
public:
    std::string GetEmptyText() const override { return "<no devices>"; }

    void Register() override;
    void Refresh() override;

protected:
    DeviceSelector(const Placement& placement, Mode mode, const Look& look);

    bool MayUseDevices() const;
    /// Takes what is selected, and deselects what can't be had.
    virtual void UseSelectedDevices() = 0;
};
