#pragma once

#include <algorithm>
#include <utility>
#include <vector>

/// Holds note-offs back while the pedal is down.
class SustainPedal {
public:
    struct NoteOff {
        int note;
        int velocity;
    };

    /// Only a full press puts it down, and whatever comes next lifts it. Answers the note-offs that are now due.
    std::vector<NoteOff> Move(int value)
    {
        m_down = !m_down && value == kFullPress;
        return std::exchange(m_deferred, {});
    }

    /// Answers whether it has kept the note-off.
    bool Defer(NoteOff noteOff)
    {
        if (m_down)
            m_deferred.push_back(noteOff);
        return m_down;
    }

    /// Takes out those of a key that is struck again.
    std::vector<NoteOff> Take(int note)
    {
        const auto isOfNote = [note](const NoteOff& noteOff) { return noteOff.note == note; };
        std::vector<NoteOff> taken;
        std::ranges::copy_if(m_deferred, std::back_inserter(taken), isOfNote);
        std::erase_if(m_deferred, isOfNote);
        return taken;
    }

private:
    static constexpr int kFullPress = 127;

    bool m_down = false;
    std::vector<NoteOff> m_deferred;
};
