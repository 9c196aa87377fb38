#pragma once

#include "platform/bytes.h"

#include <functional>
#include <stdexcept>

/// Messages are whole, and as they travel on the wire: status byte first.

/// The system refused to open a port or to send.
struct MidiPortError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// An open MIDI input. It calls its handler until it is destroyed.
class MidiInputPort {
public:
    /// May run on a real-time thread: it must neither wait nor allocate.
    using Handler = std::function<void(ByteSpan message)>;

    virtual ~MidiInputPort() = default;
};

/// An open MIDI output.
class MidiOutputPort {
public:
    virtual ~MidiOutputPort() = default;

    virtual void Send(ByteSpan message) = 0;
};
