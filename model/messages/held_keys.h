#pragma once

#include "model/messages/midi_message.h"

#include <algorithm>
#include <tuple>
#include <utility>
#include <vector>

/// What a MIDI source has pressed and not yet let go: its keys, and its sustain pedal.
class HeldKeys {
public:
    /// Whether the message presses one, or lets go.
    static bool AreMovedBy(const MidiMessage& message) { return IsKey(message) || IsPedal(message); }

    void Follow(const MidiMessage& message)
    {
        if (!AreMovedBy(message))
            return;

        const int16_t status = IsKey(message) ? int16_t{MidiMessage::kNoteOff} : message.status;
        const MidiMessage ending{status, message.channel, message.data1, 0, {}, message.port};
        std::erase_if(m_endings, [&](const MidiMessage& owed) {
            return std::tie(owed.status, owed.channel, owed.data1, owed.port) ==
                   std::tie(ending.status, ending.channel, ending.data1, ending.port);
        });
        if (message.status != MidiMessage::kNoteOff && message.data2 != 0)
            m_endings.push_back(ending);
    }

    bool AreNone() const { return m_endings.empty(); }
    /// The messages that let go of it all.
    std::vector<MidiMessage> TakeEndings() { return std::exchange(m_endings, {}); }

private:
    static bool IsKey(const MidiMessage& message)
    {
        return message.status == MidiMessage::kNoteOn || message.status == MidiMessage::kNoteOff;
    }
    static bool IsPedal(const MidiMessage& message)
    {
        return message.status == MidiMessage::kControlChange && message.data1 == MidiMessage::kSustain;
    }

    std::vector<MidiMessage> m_endings;
};
