#pragma once

#include "engine/devices/device_selector.h"
#include "engine/devices/hardware.h"

class SynthAudio;

/// What the three audio components share: one device or none, and selecting it starts it.
class AudioSelector : public DeviceSelector {
public:
    bool HasDevice() const { return GetSelection() != kNone; }
    /// Forgets the selection, and stops nothing.
    void CloseDevice();

    void SelectAt(int option, Notify notify) override;
    void Deselect(int option) override;
    /// A record only marks the device: what starts and stops follows from what the schematic plays on then.
    void LoadExtra(ArchiveReader& archive, int version) override;
    bool IsOptionBlocked(int option) override { return MayUseDevices() && !IsThere(option); }
    bool IsThere(int option) const override { return CurrentHardware().IsThere(m_kind, option); }

protected:
    AudioSelector(const Placement& placement, DeviceKind kind);

    SynthAudio& Audio() const;

    virtual void StopDevice() = 0;
    /// After every attempt to select or deselect.
    virtual void OnSelectionChanged() {}

private:
    DeviceKind m_kind;
};
