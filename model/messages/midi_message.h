#pragma once

#include "platform/bytes.h"

/// What travels on Midi connectors.
struct MidiMessage {
    enum Status : int16_t {
        kNoteOff = 0x80,
        kNoteOn = 0x90,
        kKeyPressure = 0xA0,
        kControlChange = 0xB0,
        kProgramChange = 0xC0,
        kChannelPressure = 0xD0,
        kPitchBend = 0xE0,
    };
    /// The controller of the sustain pedal.
    static constexpr int16_t kSustain = 64;

    int16_t status = 0;  ///< without the channel; 0 for a system-exclusive message
    int16_t channel = 0; ///< 1 to 16
    int16_t data1 = 0;
    int16_t data2 = 0;
    ByteSpan sysEx = {};       ///< valid while the message is being delivered
    mutable int16_t port = -1; ///< Set Port stamps it on the way, for all components that get the message later

    bool IsNote() const { return status == kNoteOn || status == kNoteOff; }
    /// With the velocity 0 it ends a note.
    bool IsNoteOn() const { return status == kNoteOn && data2 != 0; }
    bool IsSustain() const { return status == kControlChange && data1 == kSustain; }

    /// Whether it presses a key or the sustain pedal, which something else then has to let go.
    bool IsPress() const { return IsNoteOn() || (IsSustain() && data2 != 0); }
    MidiMessage GetRelease() const { return {IsNote() ? int16_t{kNoteOff} : status, channel, data1, 0, {}, port}; }
    /// Whether both move the same key or pedal, maybe on two ports.
    bool IsOfSameKey(const MidiMessage& other) const
    {
        return (IsNote() ? other.IsNote() : IsSustain() && other.IsSustain()) && channel == other.channel &&
               data1 == other.data1;
    }
};
