#pragma once

/// One open MIDI device. It is open for as long as the object lives, on the user-interface thread.

#include "engine/devices/midi/short_message.h"
#include "platform/midi/midi_port.h"
#include "platform/threads/ui_thread.h"

#include <memory>

namespace midi {

struct CMIDIInException : std::runtime_error {
    using runtime_error::runtime_error;
};

struct CMIDIOutException : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Called on the user-interface thread, in the order of arrival.
class CMIDIReceiver {
public:
    virtual void ReceiveShortMsg(const CShortMsg& message) = 0;
    virtual void ReceiveLongMsg(ByteSpan sysEx) = 0;

protected:
    ~CMIDIReceiver() = default;
};

class CMIDIInDevice {
public:
    /// Throws CMIDIInException.
    CMIDIInDevice(int deviceId, CMIDIReceiver& receiver);
    ~CMIDIInDevice();

    /// What has arrived is delivered when the event loop turns, or earlier by this.
    void Deliver();

private:
    struct Inbox;

    std::shared_ptr<Inbox> m_inbox; // shared with a delivery, which may close the device
    Doorbell m_doorbell;
    std::unique_ptr<MidiInputPort> m_port; // goes first: its thread uses the other two
};

/// Everything throws CMIDIOutException.
class CMIDIOutDevice {
public:
    explicit CMIDIOutDevice(int deviceId);

    void SendShortMsg(const CShortMsg& message) { Send(message.Wire()); }
    void SendLongMsg(ByteSpan sysEx) { Send(sysEx); }

private:
    void Send(ByteSpan message);

    std::unique_ptr<MidiOutputPort> m_port;
};

} // namespace midi
