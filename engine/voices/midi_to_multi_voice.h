#pragma once

#include "engine/voices/note_allocator.h"

/// One voice for each layer that a note falls into. The layer's number reaches the poly section as the voice tag.
class CInstMidiToMultiVoice : public NoteAllocator {
public:
    using NoteAllocator::NoteAllocator;

    void L2R_Trigger(int id, int in) override;
    void Refresh() override;

private:
    void NoteOn(Note note) override;

    std::array<IntArray, 4> m_bounds; ///< see MatchLayers
};
