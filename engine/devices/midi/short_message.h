#pragma once

#include "model/messages/midi_message.h"
#include "platform/midi/midi_status.h"

#include <algorithm>
#include <array>

namespace midi {

/// Any message but a system-exclusive one: a status byte and up to two data bytes.
class CShortMsg {
public:
    /// Data bytes keep seven bits: with the eighth, a receiver would take them for a status.
    CShortMsg(int status, int channel, int data1, int data2)
        : m_bytes{static_cast<uint8_t>(IsChannelStatus(status) ? status | (channel & kChannelMask) : status),
                  static_cast<uint8_t>(data1 & kDataMask), static_cast<uint8_t>(data2 & kDataMask)}
    {
    }

    explicit CShortMsg(ByteSpan wire)
        : CShortMsg(wire[0], 0, wire.size() > 1 ? wire[1] : 0, wire.size() > 2 ? wire[2] : 0)
    {
    }

    /// Event code leaves the channel at 0, which counts as the first.
    explicit CShortMsg(const MidiMessage& message)
        : CShortMsg(message.status, std::max(message.channel - 1, 0), message.data1, message.data2)
    {
    }

    MidiMessage ToMessage() const
    {
        return {int16_t(Status()), int16_t(Channel() + 1), int16_t(Data1()), int16_t(Data2())};
    }

    int Status() const { return m_bytes[0] & kStatusMask; }
    int Channel() const { return m_bytes[0] & kChannelMask; } ///< from 0
    int Data1() const { return m_bytes[1]; }
    int Data2() const { return m_bytes[2]; }

    /// As many bytes as the status calls for; none when it isn't one.
    ByteSpan Wire() const { return ByteSpan(m_bytes).first(ShortMessageLength(m_bytes[0])); }

private:
    std::array<uint8_t, 3> m_bytes;
};

} // namespace midi
