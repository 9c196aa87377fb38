#pragma once

/// The program's open MIDI devices, by id. They stay open when a component lets go of them, until the devices are
/// handed to another engine root or to none. All of this happens on the user-interface thread.

#include "engine/devices/hardware.h"
#include "platform/bytes.h"

#include <string>
#include <vector>

/// An engine root as the MIDI devices see it.
class MidiOwner {
public:
    /// A channel message; the channel counts from 0.
    virtual void OnMidiInShort(int deviceId, int status, int channel, int data1, int data2) = 0;
    virtual void OnMidiInLong(int deviceId, ByteSpan sysEx) = 0;

    virtual bool UsesMidiIn(int deviceId) const = 0;
    virtual bool UsesMidiOut(int deviceId) const = 0;
    /// An output that was in use could not be opened again.
    virtual void OnMidiOutLost(int deviceId) = 0;

protected:
    ~MidiOwner() = default;
};

constexpr int kMaxMidiDevices = 100;

std::vector<std::string> GetMidiDeviceNames(DeviceKind kind);

/// An input that is open already delivers to this owner from now on.
bool OpenMidiInDevice(MidiOwner& owner, int deviceId);
bool OpenMidiOutDevice(int deviceId);
bool IsMidiOutDeviceOpen(int deviceId);

/// Doesn't wait for the event loop to turn. Next to free when nothing has arrived.
void DeliverWaitingMidi();

/// False when the device isn't open or refuses. The channel counts from 0.
bool SendMidiShortMessage(int deviceId, int status, int channel, int data1, int data2);
bool SendMidiLongMessage(int deviceId, ByteSpan sysEx);

/// Those that have gone.
void CloseLostMidiDevices();
void CloseMidiInDevices();
void CloseMidiOutDevices();

/// Gives an owner the devices that it uses and closes the other outputs. With no owner, closes everything.
void ReopenMidiDevices(MidiOwner* owner);
/// For an owner that is about to go.
void ReleaseMidiSynth(const MidiOwner& owner);
