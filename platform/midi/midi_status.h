#pragma once

/// The status bytes of the MIDI wire protocol.

#include <cstdint>

namespace midi {

constexpr uint8_t kNoteOff = 0x80;
constexpr uint8_t kNoteOn = 0x90;
constexpr uint8_t kPolyPressure = 0xA0;
constexpr uint8_t kControlChange = 0xB0;
constexpr uint8_t kProgramChange = 0xC0;
constexpr uint8_t kChannelPressure = 0xD0;
constexpr uint8_t kPitchBend = 0xE0;
constexpr uint8_t kSysEx = 0xF0;
constexpr uint8_t kTimeCode = 0xF1;
constexpr uint8_t kSongPosition = 0xF2;
constexpr uint8_t kSongSelect = 0xF3;
constexpr uint8_t kEndOfSysEx = 0xF7;

constexpr uint8_t kStatusMask = 0xF0;
constexpr uint8_t kChannelMask = 0x0F;
constexpr uint8_t kDataMask = 0x7F;

constexpr bool IsChannelStatus(uint8_t status)
{
    return status >= kNoteOff && status < kSysEx;
}

/// With the status byte; 0 for a byte that begins no short message.
constexpr int ShortMessageLength(uint8_t status)
{
    switch (IsChannelStatus(status) ? status & kStatusMask : status) {
    case kNoteOff:
    case kNoteOn:
    case kPolyPressure:
    case kControlChange:
    case kPitchBend:
    case kSongPosition: return 3;
    case kProgramChange:
    case kChannelPressure:
    case kTimeCode:
    case kSongSelect: return 2;
    case kSysEx:
    case kEndOfSysEx: return 0;
    default: return status > kSysEx ? 1 : 0;
    }
}

} // namespace midi
