#pragma once

#include "engine/voices/note_allocator.h"

/// One voice for each note. A key that still sounds is either attacked again, or faded to make way for a new voice.
class CInstMidiToVoices : public NoteAllocator {
public:
    using NoteAllocator::NoteAllocator;

private:
    static constexpr int kNewVoice = kSharedInputCount;

    void NoteOn(Note note) override;
    void SustainNoteOff(Note note) override;
    bool StacksRepeatedNotes() const override { return IsOn(kNewVoice); }
};
