#pragma once

#include "engine/devices/device_selector.h"
#include "engine/devices/midi/device_lists.h"
#include "model/messages/held_keys.h"

#include <map>

class SynthMidi;

/// What MIDI In and MIDI Out share: an option is ticked only if its device could be claimed.
class MidiSelector : public DeviceSelector {
public:
    void FillOptions() override { SetOptions(m_list.Names()); }
    bool IsThere(int option) const override { return m_list.IsThere(option); }
    void SelectAt(int option, Notify notify) override;
    void Deselect(int option) override;
    void Unregister() override;
    void FollowDevices() override;

protected:
    MidiSelector(const Placement& placement, Mode mode, const Look& look, MidiDeviceList& list);

    SynthMidi& Midi() const;
    int DeviceOf(int option) const { return m_list.DeviceOf(option); }

    virtual bool Holds(int deviceId) const = 0;
    virtual bool Claim(int deviceId) = 0;
    /// Ends the notes that are sounding through it. The device stays open.
    virtual void Release(int deviceId) = 0;

    std::map<int, HeldKeys> m_heldKeys; ///< by device

private:
    void UseSelectedDevices() override;
    bool TryToClaim(int option);

    MidiDeviceList& m_list;
};
