/// What comes with each block of sound from a host, and goes back with it. Both are plain bytes that processes share.
#pragma once

#include "platform/bytes.h"

#include <array>
#include <optional>

/// The host's clock at a block's first frame.
struct Transport {
    double samplePosition = 0;
    double quarterNotes = 0;
    double barStart = 0; ///< in quarter notes
    double tempo = 120;
    int32_t numerator = 4, denominator = 4;
    bool playing = false;
    bool offline = false;

    /// As it will be so many frames on, if the user doesn't move it.
    Transport After(int frames, double sampleRate) const;
};

/// MIDI messages as they go over a wire, each with its frame, in the order of adding.
class MidiBlock {
public:
    static constexpr size_t kCapacity = 1 << 16; ///< in bytes

    struct Event {
        int32_t frame;
        ByteSpan bytes;
    };

    MidiBlock() = default;
    MidiBlock(const MidiBlock&) = delete;

    /// A message for which there is no room is lost.
    void Add(int32_t frame, ByteSpan bytes);
    void Clear() { m_size = 0; }

    /// The event at a position, which begins as 0 and is moved on. It trusts nothing that another process has written.
    std::optional<Event> Read(size_t& position) const;

    template <class Call>
    void ForEach(Call call) const
    {
        for (size_t position = 0; const std::optional<Event> event = Read(position);)
            call(event->frame, event->bytes);
    }

private:
    size_t m_size = 0;
    std::array<uint8_t, kCapacity> m_bytes;
};
