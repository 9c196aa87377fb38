#pragma once

#include "engine/devices/device_selector.h"

class SynthMidi;

/// What MIDI In and MIDI Out share: an option is ticked only if its device could be claimed.
class MidiSelector : public DeviceSelector {
public:
    void SelectAt(int option, Notify notify) override;
    void Deselect(int option) override;
    void Unregister() override;

protected:
    using DeviceSelector::DeviceSelector;

    SynthMidi& Midi() const;

    virtual bool Claim(int option) = 0;
    /// The device stays open.
    virtual void Release(int option) = 0;

private:
    void UseSelectedDevices() override;
};
