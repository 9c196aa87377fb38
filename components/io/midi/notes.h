/// Components that make notes, follow them, and read their names.
#pragma once

#include "components/data/operator.h"
#include "platform/midi/note_names.h"
#include "platform/threads/timer.h"

#include <list>

/// "Note Event": each trigger plays a note for so many milliseconds. They may overlap.
class CInstNoteEvent : public CInst {
public:
    using CInst::CInst;

private:
    enum { kChannel, kNote, kVelocity, kDuration, kSend };

    bool CanRelink(int in) const override { return in != kSend; }
    void L2R_Trigger(int id, int in) override;
    void Refresh() override;
    void Unregister() override { m_sounding.clear(); }
    /// False when there are too many already, or the end of one of too many asks.
    bool Play();

    struct Note {
        std::optional<Timer> end;
        bool mayPlayOthers = true; ///< by its note-off
    };

    int m_settings[kSend] = {1, 64, 127, 500};
    std::list<Note> m_sounding;
    bool m_mayPlay = true;
};

/// "Midi Mono": of the keys that are held, the last.
class CInstMidiMono : public CInst {
public:
    using CInst::CInst;

private:
    enum { kNote, kHeldCount, kFrequency };

    void L2R_Midi(int id, const MidiMessage& message, int in) override;
    int R2L_GetInt(int id, int out) override { return out == kNote ? m_note : m_held.size(); }
    float R2L_GetFloat(int id, int out) override;
    bool CanRelink(int in) const override { return false; }

    int m_note = 0;          ///< stays when the last key goes up, for the release
    std::vector<int> m_held; ///< oldest first
};

/// "Note to Int".
OPERATOR(CInstNoteNameToInt, int, (std::string name), NoteOfName(name));
