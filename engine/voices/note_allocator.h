#pragma once

#include "engine/voices/sustain_pedal.h"
#include "model/inst.h"
#include "model/messages/voice_event.h"

#include <bitset>

/// What the two allocators share: MIDI notes come in, voice events go out. A subclass only decides what a key's going
/// down asks for.
///
/// The voices stand in a queue whose front is stolen when they run out. A voice stays there through its release, until
/// the engine reports its end. A note that loses its voice while its key is down may wait for the next that is let go.
/// All of this happens on the user-interface thread.
class NoteAllocator : public CInst {
public:
    using CInst::CInst;

    void Register() override;
    void Unregister() override;

    void L2R_Midi(int id, const MidiMessage& message, int in) override;
    void L2R_MidiAllNotesOff(int id, int in) override;
    /// Lists the waiting notes and the voices.
    std::string R2L_GetString(int id, CInstReference* reference, int out) override { return m_voiceText; }

    void InitVoiceRecord(int tag) override;
    /// Forgets all voices and keys, and sends nothing.
    void ResetVoices();

protected:
    enum Input { kMidi, kMax, kHoldStolen, kRetriggerNew, kRetriggerOld, kSharedInputCount };

    struct Note {
        uint8_t key;
        int velocity;
        int layer = 0;
    };

    struct CVoiceEntry {
        int tag;
        Note note;
        bool active = true; ///< not released since it was last given a note
    };

    virtual void NoteOn(Note note) = 0;
    /// A note-off that the pedal has held back.
    virtual void SustainNoteOff(Note note) { NoteOff(note); }
    /// Whether a key that is struck again under the pedal leaves its earlier note sounding.
    virtual bool StacksRepeatedNotes() const { return false; }

    bool IsOn(int in) const { return In(in).GetBoolean(NewTriggerId()); }

    /// The tags, oldest first.
    std::vector<int> FindVoicesByNote(uint8_t key) const;
    std::vector<int> FindActiveVoicesByNote(uint8_t key) const;
    /// Whether so many new voices would steal, and only from this key.
    bool StealsOnlyFrom(uint8_t key, size_t wanted) const;

    /// On a new voice, or else on the oldest.
    void Play(Note note);
    void Retrigger(int tag, Note note);
    /// Makes the release of this key's voices a quick one.
    void Fade(uint8_t key);

    void NoteOff(Note note);
    void LiftKey(uint8_t key);
    /// Hands the voice to the note that was stolen last, or else releases it.
    void LetGo(int tag, int velocity);

private:
    using VoicePush = void (CInstOutput::*)(int id, const VoiceEvent& voice);

    void KeyDown(Note note);
    uint32_t GetLimit() const;
    std::vector<CVoiceEntry>::iterator FindVoice(int tag);
    void Steal(Note note);
    void ReleaseVoices();
    VoicePush HandOver(Input retrigger) const;
    void Send(VoicePush push, int tag, Note note);
    void UpdateVoiceText();

    std::vector<CVoiceEntry> m_voices;
    std::vector<Note> m_stolen; ///< the latest last
    std::bitset<256> m_keysDown;
    SustainPedal m_pedal;
    std::string m_voiceText;
};
