#pragma once

#include "engine/devices/device_follower.h"
#include "model/bases/option_selector.h"

/// A component whose options are devices. What it has selected, it uses only while it is part of a finished schematic:
/// one that is half read, or deleted and waiting for undo, just remembers. So does one whose device isn't there.
class DeviceSelector : public CInstOptionSelector, public DeviceFollower {
public:
    std::string GetEmptyText() const override { return "<no devices>"; }
    virtual bool IsThere(int option) const = 0;

    void Register() override;
    void Unregister() override;
    void Refresh() override;

    void FollowDevices() override;

protected:
    DeviceSelector(const Placement& placement, Mode mode, const Look& look);

    bool MayUseDevices() const;
    /// Takes what is selected, and deselects what can't be had although it is there.
    virtual void UseSelectedDevices() = 0;
};
