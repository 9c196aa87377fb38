#pragma once

#include "platform/bytes.h"

/// A MIDI message, status byte first, and when it is due.
struct TimedMidi {
    double seconds = 0;
    Bytes bytes;

    bool operator==(const TimedMidi&) const = default;
};

/// The channel and system-exclusive messages of a standard MIDI file in playing order, with all tracks merged and the
/// tempo changes applied. Throws FileError.
std::vector<TimedMidi> ParseMidiFile(ByteSpan bytes);
