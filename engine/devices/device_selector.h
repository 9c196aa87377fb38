#pragma once

#include "model/bases/option_selector.h"
#include "model/roster.h"
#include "model/synth_service.h"

/// A component whose options are devices. What it has selected, it uses only while it is part of a finished schematic:
/// one that is half read, or deleted and waiting for undo, just remembers. So does one whose device isn't there.
class DeviceSelector : public CInstOptionSelector {
public:
    std::string GetEmptyText() const override { return "<no devices>"; }
    virtual bool IsThere(int option) const = 0;

    void Register() override;
    void Unregister() override;
    void Refresh() override;

    /// Devices have come or gone.
    virtual void FollowDevices();

protected:
    DeviceSelector(const Placement& placement, Mode mode, const Look& look);

    bool MayUseDevices() const;
    /// Takes what is selected, and deselects what can't be had although it is there.
    virtual void UseSelectedDevices() = 0;
};

/// Those of a schematic.
struct DeviceSelectors : SynthService, Roster<DeviceSelector> {
    explicit DeviceSelectors(CSynth&) {}
};
