#pragma once

#include "engine/devices/device_selector.h"

class SynthAudio;

/// What the three audio components share: one device or none, and selecting it starts it.
class AudioSelector : public DeviceSelector {
public:
    bool HasDevice() const { return GetSelection() != kNone; }
    /// Forgets the selection, and stops nothing.
    virtual void CloseDevice();

    void SelectAt(int option, Notify notify) override;
    void Deselect(int option) override;

protected:
    explicit AudioSelector(const Placement& placement);

    SynthAudio& Audio() const;

    virtual void StopDevice() = 0;
    /// After every attempt to select or deselect.
    virtual void OnSelectionChanged() {}
};
