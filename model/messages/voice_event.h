#pragma once

#include "platform/weak_ref.h"

#include <optional>

class CInst;

/// What travels on Voices connectors, from a voice allocator to the source of a poly section.
struct VoiceEvent {
    int tag = 0; ///< tells the voice from all others
    int note = 0;
    int velocity = 0;
    int layer = 0;         ///< the Voice Tag output gives it
    WeakRef<CInst> source; ///< the allocator, which is told when the voice has ended

    // What a voice of the host studio has besides.
    std::optional<float> hostPitch; ///< in place of the note, and between the notes too
    float pan = 0;
};
