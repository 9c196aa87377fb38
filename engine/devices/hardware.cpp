#include "engine/devices/hardware.h"

#include "engine/devices/audio/asio_host.h"
#include "engine/devices/audio/direct_sound.h"
#include "engine/devices/midi/device_tables.h"

namespace {

Hardware g_noHardware;
Hardware* g_current = &g_noHardware;

void PlugInto(Hardware& hardware)
{
    SetAsioSynth(nullptr);
    SetDirectSoundSynth(nullptr);
    ReopenMidiDevices(nullptr);
    g_current = &hardware;
}

} // namespace

std::unique_ptr<MidiInputPort> Hardware::OpenMidiInput(int, MidiInputPort::Handler)
{
    throw MidiPortError("There is no such MIDI input.");
}

std::unique_ptr<MidiOutputPort> Hardware::OpenMidiOutput(int)
{
    throw MidiPortError("There is no such MIDI output.");
}

Hardware& CurrentHardware()
{
    return *g_current;
}

HardwareScope::HardwareScope(Hardware& hardware) : m_previous(CurrentHardware())
{
    PlugInto(hardware);
}

HardwareScope::~HardwareScope()
{
    PlugInto(m_previous);
}
