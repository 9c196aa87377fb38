#pragma once

/// The machine's MIDI ports: the ALSA sequencer's where there is one, else the JACK server's, else none.
/// Ports are opened by name, because their numbers shift whenever another program comes or goes.

#include "platform/midi/midi_port.h"

#include <memory>
#include <string>
#include <vector>

std::vector<std::string> SystemMidiInputNames();
std::vector<std::string> SystemMidiOutputNames();

/// Both throw MidiPortError.
std::unique_ptr<MidiInputPort> OpenSystemMidiInput(const std::string& name, MidiInputPort::Handler handler);
std::unique_ptr<MidiOutputPort> OpenSystemMidiOutput(const std::string& name);
