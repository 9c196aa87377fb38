#pragma once

#include "engine/voices/note_allocator.h"

/// One voice for each layer that a note falls into. A layer is a range of keys and of velocities, and its number
/// reaches the poly section as the voice tag.
class CInstMidiToMultiVoice : public NoteAllocator {
public:
    explicit CInstMidiToMultiVoice(const Placement& placement);

    void L2R_Trigger(int id, int in) override;
    void Refresh() override;

private:
    /// In the order of their inputs.
    enum Bound { kLowKey, kHighKey, kLowVelocity, kHighVelocity, kBoundCount };

    void NoteOn(Note note) override;
    std::vector<int> MatchLayers(Note note) const;

    /// Each has one entry for a layer. Where it is too short, it doesn't restrict.
    std::array<IntArray, kBoundCount> m_bounds;
};
