#pragma once

#include "engine/devices/hardware.h"

#include <set>
#include <string>
#include <vector>

/// What MIDI In, or MIDI Out, offers: the machine's devices, and perhaps before them the computer's keyboard or the
/// host studio. That entry has the device id -1.
class MidiDeviceList {
public:
    using Texts = std::vector<std::string>;

    MidiDeviceList(std::string_view (*firstEntry)(), DeviceKind kind) : m_firstEntry(firstEntry), m_kind(kind) {}

    Texts Names() const;
    int EntryOf(int deviceId) const { return deviceId + !m_firstEntry().empty(); }
    int DeviceOf(int entry) const { return entry - EntryOf(0); }
    bool IsThere(int entry) const;

    /// For each entry 1, or 0 when it isn't there or the last try to take it has failed.
    std::vector<int> Flags() const;
    void SetFlag(int entry, bool available);

private:
    std::string_view (*m_firstEntry)();
    DeviceKind m_kind;
    std::set<int> m_inUse;
};

MidiDeviceList& MidiInDeviceList();
/// The same, but in a plug-in it keeps the keyboard's entry: MIDI In stores its ticks by position.
MidiDeviceList& MidiInTickList();
MidiDeviceList& MidiOutDeviceList();
