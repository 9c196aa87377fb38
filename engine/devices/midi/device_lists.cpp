#include "engine/devices/midi/device_lists.h"

#include "engine/devices/midi/device_tables.h"
#include "model/host.h"

namespace {

std::string_view FirstOutput()
{
    return IsHostStudioMode() ? "Dorvane Studio" : "";
}

std::string_view PcKeyboardName()
{
    return "PC Keyboard";
}

/// A plug-in leaves the keys to its host.
std::string_view FirstInput()
{
    return HasHost() ? FirstOutput() : PcKeyboardName();
}

} // namespace

MidiDeviceList::Texts MidiDeviceList::Names() const
{
    Texts names = GetMidiDeviceNames(m_kind);
    names.insert(names.begin(), EntryOf(0), std::string(m_firstEntry()));
    return names;
}

bool MidiDeviceList::IsThere(int entry) const
{
    return entry >= 0 && (entry < EntryOf(0) || CurrentHardware().IsThere(m_kind, DeviceOf(entry)));
}

std::vector<int> MidiDeviceList::Flags() const
{
    std::vector<int> flags(Names().size());
    for (int entry = 0; entry < std::ssize(flags); ++entry)
        flags[entry] = IsThere(entry) && !m_inUse.contains(entry);
    return flags;
}

void MidiDeviceList::SetFlag(int entry, bool available)
{
    if (available)
        m_inUse.erase(entry);
    else
        m_inUse.insert(entry);
}

MidiDeviceList& MidiInDeviceList()
{
    static MidiDeviceList list(FirstInput, DeviceKind::MidiInput);
    return list;
}

MidiDeviceList& MidiInTickList()
{
    static MidiDeviceList asInEditor(PcKeyboardName, DeviceKind::MidiInput);
    return IsPluginMode() ? asInEditor : MidiInDeviceList();
}

MidiDeviceList& MidiOutDeviceList()
{
    static MidiDeviceList list(FirstOutput, DeviceKind::MidiOutput);
    return list;
}
