#pragma once

#include "catalogue/kind.h"
#include "engine/devices/machine_hardware.h"
#include "support/live/jack_peer.h"
#include "support/live/jack_server.h"

class CInstOptionSelector;
class CSynth;

/// The machine's real devices on a JACK server of our own, with a peer to play and to listen.
class LiveStage {
public:
    explicit LiveStage(int period, int rate = 44'100) : m_server(rate, period) { m_machine.Look(); }

    JackPeer& Peer() { return m_peer; }

    /// Gives the schematic its device components, and has its MIDI In listen to the peer.
    void PlugIn(CSynth& synth);
    /// Starts the ASIO Out or the Direct Sound Out, and has the peer listen to its first channel.
    CInstOptionSelector& Start(CSynth& synth, Kind output);

private:
    JackServer m_server;
    JackPeer m_peer;
    MachineHardware m_machine;
    HardwareScope m_scope{m_machine};
};
