#pragma once

#include "model/messages/midi_message.h"

#include <algorithm>
#include <utility>
#include <vector>

/// What a MIDI source has pressed and not yet let go: its keys, and its sustain pedal.
class HeldKeys {
public:
    void Follow(const MidiMessage& message)
    {
        const bool isKey = message.status == MidiMessage::kNoteOn || message.status == MidiMessage::kNoteOff;
        const bool isPedal = message.status == MidiMessage::kControlChange && message.data1 == MidiMessage::kSustain;
        if (!isKey && !isPedal)
            return;

        const MidiMessage ending{isKey ? int16_t{MidiMessage::kNoteOff} : message.status, message.channel,
                                 message.data1};
        std::erase_if(m_endings, [&](const MidiMessage& owed) {
            return owed.status == ending.status && owed.channel == ending.channel && owed.data1 == ending.data1;
        });
        if (message.status != MidiMessage::kNoteOff && message.data2 != 0)
            m_endings.push_back(ending);
    }

    /// The messages that let go of it all.
    std::vector<MidiMessage> TakeEndings() { return std::exchange(m_endings, {}); }

private:
    std::vector<MidiMessage> m_endings;
};
